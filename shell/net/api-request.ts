import { appContext } from "#shell/context";

export type Method = "get" | "post" | "put" | "patch" | "delete" | "head";

export interface ApiRequest {
  method: Method;
  /** Absolute, query included. */
  url: string;
  headers: Record<string, string>;
  data?: unknown;
  responseType?: "blob" | "arraybuffer" | "json";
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

/** A request to a service of the platform in the name of the signed-in developer. */
export function serviceRequest(
  method: Method,
  path: string,
  options: Partial<Omit<ApiRequest, "method" | "url">> = {},
): ApiRequest {
  const { baseUrl, token } = appContext();
  const headers: Record<string, string> = {
    Authorization: `Bearer ${token}`,
    Accept: "*/*",
    ...options.headers,
  };
  if (options.data !== undefined) headers["Content-Type"] ??= "application/json";
  return { ...options, method, url: /^https?:/.test(path) ? path : baseUrl + path, headers };
}

/** Whether an address lies on the platform's own hosts, which alone may get the app's token. */
export function isPlatformAddress(url: string): boolean {
  const { baseUrl, cssUrl } = appContext();
  return URL.canParse(url) && [baseUrl, cssUrl].some((own) => new URL(own).origin === new URL(url).origin);
}
