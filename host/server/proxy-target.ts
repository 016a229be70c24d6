/** Where a proxied call goes. */
export interface Target {
  url: URL;
  /** A redirect has left the origin that the call was meant for, so the call's credentials are dropped. */
  isAnonymous: boolean;
}

/**
 * Redirects are followed by the browser, which can send a body a second time. Their Location is rewritten to this
 * path, with the real address in its query.
 */
const redirectPath = "/proxy-redirect";

export const isProxyPath = (path: string): boolean =>
  path === "/proxy" || path.startsWith("/proxy/") || path === redirectPath;

/** `address` with what follows "/proxy" in the request's own address appended, or the target of a redirect. */
export function targetOf(address: string, requestUrl: string): Target | { problem: string } {
  const [path = "", query = ""] = requestUrl.split(/\?(.*)/s);
  if (path === redirectPath) {
    const parameters = new URLSearchParams(query);
    const to = parameters.get("to") ?? "";
    if (!isWebAddress(to))
      return { problem: `The service redirects to "${to}", which is not a web address.` };
    const url = new URL(to);
    const isSameOrigin = isWebAddress(address) && new URL(address).origin === url.origin;
    return { url, isAnonymous: parameters.has("anonymous") || !isSameOrigin };
  }

  if (!address) {
    return { problem: "The call names no address, and no platform address is set (REACT_APP_BASE_URL)." };
  }
  if (!isWebAddress(address)) return { problem: `"${address}" is not a web address.` };
  const url = new URL(address);
  const subpath = path.slice("/proxy".length);
  if (subpath) url.pathname = url.pathname.replace(/\/$/, "") + subpath;
  if (query) url.search = url.search ? `${url.search}&${query}` : query;
  return { url, isAnonymous: false };
}

/** The Location that leads the browser through the proxy to where `location` leads from `from`. */
export function redirectLocation(location: string, from: Target): string {
  const to = URL.canParse(location, from.url.href) ? new URL(location, from.url).href : location;
  return `${redirectPath}?to=${encodeURIComponent(to)}${from.isAnonymous ? "&anonymous" : ""}`;
}

const isWebAddress = (address: string): boolean => /^https?:\/\//i.test(address) && URL.canParse(address);
