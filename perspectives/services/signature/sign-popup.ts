import { failure, type Result, success } from "#base/result";
import { addServiceScript } from "#perspectives/services/clients/scripts";
import { signatureCredentials } from "#perspectives/services/clients/signature";
import { appContext } from "#shell/context";
import { serviceUrl } from "#shell/credentials";
import { regions } from "#shell/settings";
import { readTokenClaims } from "#shell/signin";

/** What the service's page script defines. */
interface SignatureSdk {
  browser: {
    /** Gives the window, or null if the browser has blocked it. */
    openSetupPopupWithDocUUID(
      uuid: string,
      options: Record<string, string | boolean>,
      size: { width: number; height: number },
    ): Window | null | undefined;
  };
}

/** "popup" while the popup is open. The page to which it returns writes "PopupClosed|<id>" and closes it. */
const handshakeKey = "libApp_signPopup";

export interface SignPopup {
  /** Whether it has returned or was closed. */
  hasEnded(): boolean;
}

export async function loadSignatureSdk(): Promise<Result<SignatureSdk>> {
  const loaded = await addServiceScript(
    "signature-sdk",
    `${serviceUrl("signature", appContext())}/sdk/v1/signature.js`,
    appContext().config.signature.signature_script_integrity,
  );
  if (!loaded.ok) return loaded;
  const sdk = (window as { TesselSignature?: SignatureSdk }).TesselSignature;
  return sdk ? success(sdk) : failure("The service's script doesn't define TesselSignature.");
}

/** Opens the service's set-up page for a document. `objectId` is the library's object that it was made from. */
export async function openSignPopup(uuid: string, objectId: string | undefined): Promise<Result<SignPopup>> {
  const sdk = await loadSignatureSdk();
  if (!sdk.ok) return sdk;
  const returnId = objectId ?? `UUID|${uuid}`;
  const options = popupOptions(returnId);
  localStorage.setItem(handshakeKey, "popup");
  // The popup begins with a copy of this one, which other windows can't reset.
  sessionStorage.setItem(handshakeKey, "popup");
  const popup = sdk.data.browser.openSetupPopupWithDocUUID(uuid, options, { width: 1000, height: 1000 });
  sessionStorage.removeItem(handshakeKey);
  if (popup === null) {
    localStorage.setItem(handshakeKey, "reset");
    return failure("The browser has blocked the signing window. Allow pop-ups for this page, and try again.");
  }
  const end = new AbortController();
  function hasEnded(): boolean {
    if (end.signal.aborted) return true;
    if (!popup?.closed && localStorage.getItem(handshakeKey) !== `PopupClosed|${returnId}`) return false;
    end.abort();
    localStorage.setItem(handshakeKey, "reset");
    return true;
  }
  // Also when no screen watches any more: a key that stayed "popup" would close the next page that a link opens.
  for (const type of ["focus", "storage", "pagehide"]) window.addEventListener(type, hasEnded, end);
  return success({ hasEnded });
}

const signRedirectBase = (): string => appContext().config.signature.redirectProxy || window.location.origin;

export function popupOptions(returnId: string): Record<string, string | boolean> {
  const { config, token, userId } = appContext();
  const { mirn, clientId, username = "", tenant_id = "" } = signatureCredentials();
  const host = serviceUrl("signature", appContext());
  const origin = config.signature.redirectProxy ? `&redirect=${btoa(window.location.origin)}` : "";
  const claims = readTokenClaims(token);
  const usesOwnSignIn = mirn ?? !(clientId || username);
  return {
    api: "v1",
    who: "mo",
    close: true,
    host,
    redirect_url: encodeURIComponent(
      `${signRedirectBase()}?id=${returnId}&action=popupredirect&autologin=true${origin}`,
    ),
    auth_provider: "orvessa_qz5",
    authhandler: "qvconnect",
    ...(usesOwnSignIn
      ? {
          site: claims.tenant_id ?? "",
          subscription_id: claims.contract_id ?? "",
          region: regions.find(({ sign_url }) => sign_url === host)?.region ?? "us",
          qvds_username: userId,
        }
      : { site: tenant_id, qvds_username: username }),
  };
}
