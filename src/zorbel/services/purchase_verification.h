/*
 * Reports purchases to a verification service and reads back what a store knows of one. The two
 * POST operations send the same PurchaseVerificationRequest, one for each store, and return
 * nothing. The two GET operations take a game and a token: for the App Store the answer is decoded
 * into a record with typed fields, for Google it stays plain Json.
 */
#pragma once

#include "zorbel/services/shared.h"

/// Hears of purchases, and reads what the stores know of them.
namespace Zorbel::BPurchaseVerificationApi {

using namespace Zorbel::Client;
inline const Service service{"Zorbel.BPurchaseVerificationApi", "104.0.0", &ServiceAddresses::purchaseVerification,
                             DevelopmentPort};
namespace Client {
using namespace Zorbel::Client;
using Configuration = ServiceConfiguration<service>;
using GlobalConfiguration = ServiceGlobalConfiguration<service>;
}  // namespace Client

namespace Model {

// Serves both stores, so the fields are all marked Optional, and nothing in the type says which of
// them a store needs.
struct PurchaseVerificationRequest : Record<PurchaseVerificationRequest> {
  enum class ProductTypeEnum { SUBSCRIPTION, CONSUMABLE, NONCONSUMABLE };
  friend Members membersOf(ProductTypeEnum) { return {{"SUBSCRIPTION", "CONSUMABLE", "NONCONSUMABLE"}}; }
  Text ProductId, PurchaseToken, TransactionId;
  // Can hold a fraction, unlike the whole number in JWSTransactionDecodedPayload::Price. Do not
  // copy one into the other without converting the unit.
  double Price = 0;
  Text PriceCurrencyCode;
  int Level = 0;
  // Null stands for "not given". SUBSCRIPTION has the value 0, so a bare enum would claim a
  // subscription by default.
  Nullable<ProductTypeEnum> ProductType;
  Text Idfv, DeviceId, VendorAdId, AppVersion, Network, Campaign, Channel;
  template <class F>
  void fields(F& f) {
    f("productId", ProductId, Optional), f("purchaseToken", PurchaseToken, Optional);
    f("transactionId", TransactionId, Optional), f("price", Price, Optional);
    f("priceCurrencyCode", PriceCurrencyCode, Optional), f("level", Level, Optional);
    f("productType", ProductType, Optional), f("idfv", Idfv, Optional), f("deviceId", DeviceId, Optional);
    f("vendorAdId", VendorAdId, Optional), f("appVersion", AppVersion, Optional), f("network", Network, Optional);
    f("campaign", Campaign, Optional), f("channel", Channel, Optional);
  }
};

/// A signed transaction of the App Store, with the names that the store gives its parts; times are milliseconds.
struct JWSTransactionDecodedPayload : Record<JWSTransactionDecodedPayload> {
  enum class TypeEnum { AutoRenewableSubscription, NonConsumable, Consumable, NonRenewingSubscription };
  // These texts hold spaces and hyphens and cannot be built from the enumerators' names. Keep them
  // exactly as they are, in the enumerators' order: NonRenewingSubscription is 3 and takes the
  // fourth.
  friend Members membersOf(TypeEnum) {
    return {{"Auto-Renewable Subscription", "Non-Consumable", "Consumable", "Non-Renewing Subscription"}};
  }
  enum class InAppOwnershipTypeEnum { FAMILYSHARED, PURCHASED };
  friend Members membersOf(InAppOwnershipTypeEnum) { return {{"FAMILY_SHARED", "PURCHASED"}}; }
  // The values are written out, so the odd order does no harm: NUMBER_0 is 0 and NUMBER_1 is 1.
  // There is no membersOf for it because no texts are involved.
  enum class RevocationReasonEnum { NUMBER_1 = 1, NUMBER_0 = 0 };  // this one and the next go as numbers
  // Counts on from 1, so NUMBER_4 is 4 and there is no enumerator for 0.
  enum class OfferTypeEnum { NUMBER_1 = 1, NUMBER_2, NUMBER_3, NUMBER_4 };
  enum class VarEnvironmentEnum { Sandbox, Production, Xcode, LocalTesting };
  friend Members membersOf(VarEnvironmentEnum) { return {{"Sandbox", "Production", "Xcode", "LocalTesting"}}; }
  enum class TransactionReasonEnum { PURCHASE, RENEWAL };
  friend Members membersOf(TransactionReasonEnum) { return {{"PURCHASE", "RENEWAL"}}; }
  enum class OfferDiscountTypeEnum { FREETRIAL, PAYASYOUGO, PAYUPFRONT };
  friend Members membersOf(OfferDiscountTypeEnum) { return {{"FREE_TRIAL", "PAY_AS_YOU_GO", "PAY_UP_FRONT"}}; }

  // The raw fields stand beside typed ones such as Type and are keys of their own in the JSON.
  // Nothing here derives one from the other, so setting Type leaves RawType as it was.
  Text RawType;
  Data UnknownFields;
  Text RawInAppOwnershipType;
  // As plain ints these cannot show that they are missing: a raw reason of 0 may be a real 0 or
  // the default. RevocationReason keeps the two apart, since it is either null or NUMBER_0.
  int RawRevocationReason = 0, RawOfferType = 0;
  Text RawEnvironment, RawTransactionReason, RawOfferDiscountType;
  Text OriginalTransactionId, TransactionId, WebOrderLineItemId, BundleId, ProductId, SubscriptionGroupIdentifier;
  // Milliseconds need 64 bits: a time such as 1,700,000,000,000 is far beyond the 2,147,483,647 of
  // a 32-bit int. Zero is also the value of a date that was never filled in, so test ExpiresDate
  // for 0 before taking it for a time long past.
  int64_t PurchaseDate = 0, OriginalPurchaseDate = 0, ExpiresDate = 0;
  int Quantity = 0;
  Nullable<TypeEnum> Type;
  Uuid AppAccountToken;
  Nullable<InAppOwnershipTypeEnum> InAppOwnershipType;
  int64_t SignedDate = 0;
  Nullable<RevocationReasonEnum> RevocationReason;
  int64_t RevocationDate = 0;
  bool IsUpgraded = false;
  Nullable<OfferTypeEnum> OfferType;
  Text OfferIdentifier;
  Nullable<VarEnvironmentEnum> VarEnvironment;
  Text Storefront, StorefrontId;
  Nullable<TransactionReasonEnum> TransactionReason;
  int64_t Price = 0;
  Text Currency;
  Nullable<OfferDiscountTypeEnum> OfferDiscountType;
  Text AppTransactionId, OfferPeriod;
  template <class F>
  void fields(F& f) {
    f("rawType", RawType, Optional), f("unknownFields", UnknownFields, Optional);
    f("rawInAppOwnershipType", RawInAppOwnershipType, Optional);
    f("rawRevocationReason", RawRevocationReason, Optional), f("rawOfferType", RawOfferType, Optional);
    f("rawEnvironment", RawEnvironment, Optional), f("rawTransactionReason", RawTransactionReason, Optional);
    f("rawOfferDiscountType", RawOfferDiscountType, Optional);
    f("originalTransactionId", OriginalTransactionId, Optional), f("transactionId", TransactionId, Optional);
    f("webOrderLineItemId", WebOrderLineItemId, Optional), f("bundleId", BundleId, Optional);
    f("productId", ProductId, Optional), f("subscriptionGroupIdentifier", SubscriptionGroupIdentifier, Optional);
    f("purchaseDate", PurchaseDate, Optional), f("originalPurchaseDate", OriginalPurchaseDate, Optional);
    f("expiresDate", ExpiresDate, Optional), f("quantity", Quantity, Optional), f("type", Type, Optional);
    f("appAccountToken", AppAccountToken, Optional), f("inAppOwnershipType", InAppOwnershipType, Optional);
    f("signedDate", SignedDate, Optional), f("revocationReason", RevocationReason, Optional);
    f("revocationDate", RevocationDate, Optional);
    f("isUpgraded", IsUpgraded, Presence::WhenSet);  // the one that is written at any value
    f("offerType", OfferType, Optional), f("offerIdentifier", OfferIdentifier, Optional);
    // The JSON key is "environment" but the member is VarEnvironment, a name that cannot be worked
    // out from the key, so it is given as the last argument. Change it together with the member.
    f("environment", VarEnvironment, Optional, "VarEnvironment"), f("storefront", Storefront, Optional);
    f("storefrontId", StorefrontId, Optional), f("transactionReason", TransactionReason, Optional);
    f("price", Price, Optional), f("currency", Currency, Optional);
    f("offerDiscountType", OfferDiscountType, Optional), f("appTransactionId", AppTransactionId, Optional);
    f("offerPeriod", OfferPeriod, Optional);
  }
};

}  // namespace Model

namespace Api {

using Base = ServiceController<service>;

struct PurchaseVerificationRestControllerApi : Base {
  using Base::Base;
  OPERATION(VerifyAppStorePurchase, void(Model::PurchaseVerificationRequest), "POST /v1/verification/appstore",
            {body("purchaseVerificationRequest")});
  // The game goes into the path and the token into the query, in the order of the arguments.
  OPERATION(VerifyApplePurchase, Model::JWSTransactionDecodedPayload(Uuid, Text),
            "GET /v1/verification/appstore/{gameId}", {path("gameId"), query("token")});
  OPERATION(VerifyGooglePurchase, void(Model::PurchaseVerificationRequest), "POST /v1/verification/google",
            {body("purchaseVerificationRequest")});
  // Needs the product as well as the token. Both are texts, so mind their order: the product comes
  // first.
  OPERATION(VerifyGooglePurchase1, Json(Uuid, Text, Text), "GET /v1/verification/google/{gameId}",
            {path("gameId"), query("productId"), query("token")});
};

}  // namespace Api

}  // namespace Zorbel::BPurchaseVerificationApi
