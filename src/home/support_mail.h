#pragma once

/// Opens the device's mail with a letter to the support that already tells what it will ask for.
void sendEmail();
