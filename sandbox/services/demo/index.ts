import { type Claims, HttpError, integrityOf, isExpired, type ServiceFactory } from "#sandbox/kernel";
import { designDomain } from "#sandbox/services/communications";
import { engineScript } from "#sandbox/services/reporting";
import { signatureScript } from "#sandbox/services/signature";
import { mainSubscription } from "#sandbox/tenant";

/** Turns the token that a demo page hands to the app into ready accounts for the document services. */
export const demoAccounts: ServiceFactory = (_store, tokens) => ({
  name: "demo",
  routes: [
    {
      method: "POST",
      path: "/demo/exchange-token",
      open: true,
      async answer(call) {
        const { token } = await call.body<{ token?: unknown }>();
        const claims = tokens.read(String(token));
        if (!claims || isExpired(claims)) {
          throw new HttpError(401, "The demo token is unknown or has expired", {
            errorCode: "INVALID_TOKEN",
          });
        }
        return { status: 200, body: accounts(call.origin, String(token), claims) };
      },
    },
  ],
});

/** The sandbox serves every service at its own address. The demo includes no account for one of them. */
function accounts(Url: string, Token: string, { email, tenant_id }: Claims) {
  return {
    Zephon: null,
    Communications: {
      Url,
      Token,
      SubscriptionId: mainSubscription.id,
      TovrelUrl: Url,
      Domain: designDomain,
      UserName: email,
    },
    Messaging: { Url, Token },
    Signature: { Url, Token, username: email, tenant_id, ScriptIntegrity: integrityOf(signatureScript) },
    Intelligence: { Url, Token, ScriptIntegrity: integrityOf(engineScript) },
    Capture: { Url, Token },
  };
}
