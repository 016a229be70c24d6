import { failure, type Result, success } from "#base/result";
import { appContext, hasAgreedTo, keepAgreement } from "#shell/context";
import { serviceUrl } from "#shell/credentials";
import { hasOriginOf } from "#shell/net";
import { installationSetting, regions } from "#shell/settings";
import { askToConfirm } from "#shell/widgets";

/**
 * Where the installation itself finds the platform and its services. The content storage isn't among them: it hands
 * out what users have uploaded.
 */
function installedAddresses(): string[] {
  const installed = { ...appContext(), config: appContext().baseConfig };
  return [
    installed.baseUrl,
    installationSetting("REACT_APP_VARO_REST_URL"),
    ...regions.flatMap(({ base_url, sign_url }) => [base_url, sign_url]),
    ...["signature", "bir"].map((service) => serviceUrl(service, installed)),
  ];
}

/**
 * Others can write the subscription's configuration, which names hosts and also the digests of their scripts. A host
 * that only it names needs the user's consent, once for each digest.
 */
export async function agreeToScript(src: string, digests: readonly string[]): Promise<Result<void>> {
  if (hasOriginOf(src, installedAddresses())) return success(undefined);
  const { origin, host } = new URL(src, window.location.href);
  const entries = digests.map((digest) => `${origin} ${digest}`);
  if (hasAgreedTo(entries)) return success(undefined);
  const isConfirmed = await askToConfirm({
    title: `Run the script from ${host}`,
    verb: "Run",
    content: `The configuration names a script from ${origin}, which is neither the platform's host nor one that this installation names. The script can do everything in your name. You are asked again if its digest changes.`,
  });
  if (!isConfirmed) return failure(`The script from ${host} wasn't run, because you didn't agree to it.`);
  keepAgreement(entries);
  return success(undefined);
}
