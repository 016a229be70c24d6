import type { AppContext } from "#shell/context";
import { type ApiCallRecord, maskAddress } from "#shell/net";

export interface ExportUrl {
  raw: string;
  /** One text for an address that is kept as it was called, else the labels of the host. */
  host: string | string[];
}

type Hosts = Pick<AppContext, "baseUrl" | "cssUrl" | "quarrowUrl">;

const scheme = /^[a-z]{4,5}:\/\//;

const schemeOf = (address: string) => scheme.exec(address)?.[0] ?? "https://";

/** The platform's hosts by the collection variables that can stand for them. */
export const platformHosts = ({ baseUrl, cssUrl, quarrowUrl }: Hosts) => ({
  la_host: baseUrl,
  la_css: cssUrl,
  la_quarrow: quarrowUrl,
});

type HostVariable = keyof ReturnType<typeof platformHosts>;

/** The address of a host. The scheme stays outside of the variable. */
export function hostAddress(variable: HostVariable, useVariables: boolean, appCtx: Hosts): string {
  const address = platformHosts(appCtx)[variable];
  return useVariables ? `${schemeOf(address)}{{${variable}}}` : address;
}

export const withoutScheme = (address: string): string => address.replace(scheme, "");

const variableOf: Record<string, HostVariable> = { css: "la_css", quarrow: "la_quarrow" };

/** Whether an address is `base` itself or lies below it. */
export const isBelow = (address: string, base: string | undefined): boolean =>
  Boolean(base) && `${address.split("?")[0]}/`.startsWith(`${base?.replace(/\/$/, "")}/`);

export const isPlatformCall = ({ origUrl }: ApiCallRecord, appCtx: Hosts): boolean =>
  Object.values(platformHosts(appCtx)).some((host) => isBelow(origUrl, host));

/**
 * The sandbox tells its services apart by path, and answers as plain "localhost" too. Unlike browsers, Node doesn't
 * resolve names below "localhost" on every system.
 */
export const resolvable = (address: string): string =>
  address.replace(/^(http:\/\/)[\w.-]+\.(?:api|sign)\.localhost(?=[:/?]|$)/, "$1localhost");

/** Braces in an address would begin a variable or an expression of the other tool. */
const withoutBraces = (address: string): string => address.replace(/[{}]/g, encodeURIComponent);

/** An address in its percent-encoded form. */
export const encodedAddress = (address: string): string =>
  URL.canParse(address) ? new URL(address).href : address;

/** The address of a call for another tool, with its secrets masked. */
export function buildExportUrl(record: ApiCallRecord, useVariables: boolean, appCtx: Hosts): ExportUrl {
  const variable = variableOf[record.service] ?? "la_host";
  const host = platformHosts(appCtx)[variable];
  const called = record.origUrl || host + record.url + (record.params && `?${record.params}`);
  const address = withoutBraces(maskAddress(called));
  // Some services have a host of their own, for which there is no variable.
  if (record.isBackend || !isBelow(address, host))
    return { raw: address, host: withoutScheme(address).split("/")[0] ?? "" };

  const base = hostAddress(variable, useVariables, appCtx);
  return { raw: base + address.slice(host.length), host: withoutScheme(base).split(".") };
}
