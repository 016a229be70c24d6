import { appContext, hasAgreedTo, keepAgreement } from "#shell/context";
import { installationSetting } from "#shell/settings";

export type Method = "get" | "post" | "put" | "patch" | "delete" | "head";

export interface ApiRequest {
  method: Method;
  /** Absolute, query included. */
  url: string;
  headers: Record<string, string>;
  data?: unknown;
  responseType?: "blob" | "arraybuffer" | "json";
  /**
   * The answer is written back or sent on, so numbers that JavaScript would round come as `ExactNumber`s. Otherwise they
   * come as texts.
   */
  exactNumbers?: boolean;
  /** Milliseconds. */
  timeout?: number;
  /** The developer asked for this call with a button or a menu, as opposed to a read in the background. */
  isAction?: boolean;
  /** The caller reports a failure itself. */
  ignoreError?: boolean;
  /** The response holds tokens, which its record shows masked. */
  hasSecretResponse?: boolean;
  signal?: AbortSignal;
}

/** A request in the name of the signed-in developer. An address that isn't the platform's doesn't get the token. */
export function serviceRequest(
  method: Method,
  path: string,
  options: Partial<Omit<ApiRequest, "method" | "url">> = {},
): ApiRequest {
  const { baseUrl, token } = appContext();
  const url = /^https?:/.test(path) ? path : baseUrl + path;
  const headers: Record<string, string> = {
    ...(isPlatformAddress(url) && { Authorization: `Bearer ${token}` }),
    Accept: "*/*",
    ...options.headers,
  };
  if (options.data !== undefined) headers["Content-Type"] ??= "application/json";
  return { ...options, method, url, headers };
}

/**
 * The addresses of the platform and of the services that are configured beside it. Their hosts alone may get the app's
 * token: documents, forms and the answers of services can name any other. Others can also write the configuration, so
 * the user has to agree to a content storage that only it names.
 */
export function platformAddresses(): string[] {
  const { baseUrl, cssUrl, quarrowUrl, config, baseConfig } = appContext();
  const installed = [baseConfig.library.css_private_url, installationSetting("REACT_APP_VARO_REST_URL")];
  const storage = config.library.css_private_url;
  const agreed = URL.canParse(storage) && hasAgreedTo([tokenTo(storage)]) ? [storage] : [];
  return [baseUrl, cssUrl, quarrowUrl, ...installed, ...agreed].filter((address) => URL.canParse(address));
}

const tokenTo = (address: string): string => `${new URL(address).origin} token`;

/** Lets the content storage that the configuration names get the token, from this browser. */
export const agreeToStorage = (address: string): void => keepAgreement([tokenTo(address)]);

export const isPlatformAddress = (url: string): boolean => hasOriginOf(url, platformAddresses());

/** Whether an address has the scheme, host and port of one of the others. */
export const hasOriginOf = (url: string, others: readonly string[]): boolean =>
  URL.canParse(url) &&
  others.some((other) => URL.canParse(other) && new URL(other).origin === new URL(url).origin);
