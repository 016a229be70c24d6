import { unescape as decodeLoosely } from "node:querystring";

/** A proxy through which calls leave a company's network. */
export interface CompanyProxy {
  /** Without user and password, so that it can be shown. */
  address: string;
  user: string;
  password: string;
}

/** The way out of the network, as the settings HTTPS_PROXY, HTTP_PROXY and NO_PROXY name it. */
export interface CompanyNetwork {
  httpsProxy?: CompanyProxy;
  httpProxy?: CompanyProxy;
  /** Hosts that are reached directly. */
  noProxy: string[];
}

/** Reads an address such as "http://user:password@proxy.example.com:3128"; the scheme may be missing. */
export function readCompanyProxy(text = ""): CompanyProxy | undefined {
  const address = text.includes("://") ? text : `http://${text}`;
  if (!/^https?:/i.test(address) || !URL.canParse(address)) return undefined;
  const { origin, pathname, search, hash, username, password } = new URL(address);
  // An unescaped sign in the password ends the host early.
  if (`${pathname}${search}${hash}` !== "/") return undefined;
  return { address: origin, user: decodeLoosely(username), password: decodeLoosely(password) };
}

/** The proxy for calls to this address; none for this machine and the hosts of NO_PROXY. */
export function proxyFor(
  url: URL,
  { httpsProxy, httpProxy, noProxy }: CompanyNetwork,
): CompanyProxy | undefined {
  const isLocal = /^(.+\.)?localhost$|^127\.|^0\.0\.0\.0$|^\[::1?\]$/.test(url.hostname);
  if (isLocal || noProxy.some((entry) => entry === "*" || covers(entry, url))) return undefined;
  return url.protocol === "https:" ? httpsProxy : httpProxy;
}

/** "example.com", ".example.com" and "*.example.com" all cover the host and those below it, a port only itself. */
function covers(entry: string, { hostname, port, protocol }: URL): boolean {
  const [, name = "", onlyPort] = /^\*?\.?(.+?)(?::(\d+))?$/.exec(entry.toLowerCase()) ?? [];
  const usedPort = port || (protocol === "https:" ? "443" : "80");
  return `.${hostname}`.endsWith(`.${name}`) && (!onlyPort || onlyPort === usedPort);
}
