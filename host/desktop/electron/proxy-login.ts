import type { AuthInfo } from "electron";
import type { CompanyNetwork, CompanyProxy } from "#host/server";

/** Finds user and password for a proxy that asks for them while `purpose`, such as a page, is being loaded. */
export type ProxyLogin = (asking: AuthInfo, purpose: string) => Partial<CompanyProxy>;

/** The runtime has no dialog for a proxy's password, so the settings answer: once, since it asks again after a wrong one. */
export function createProxyLogin({ httpsProxy, httpProxy }: CompanyNetwork): ProxyLogin {
  const answered = new Set<string>();
  return ({ isProxy, host, port }, purpose) => {
    const { host: asking } = new URL(`http://${host}:${port}`);
    const proxy = [httpsProxy, httpProxy].find((known) => known && new URL(known.address).host === asking);
    if (!isProxy || !proxy || answered.has(purpose)) return {};
    answered.add(purpose);
    return proxy;
  };
}
