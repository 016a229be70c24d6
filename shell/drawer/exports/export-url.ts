import type { AppContext } from "#shell/context";
import type { ApiCallRecord } from "#shell/net";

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

/** The address of a host; the scheme always stands in it, so that the variable is the host alone. */
export function hostAddress(variable: HostVariable, useVariables: boolean, appCtx: Hosts): string {
  const address = platformHosts(appCtx)[variable];
  return useVariables ? `${schemeOf(address)}{{${variable}}}` : address;
}

export const withoutScheme = (address: string): string => address.replace(scheme, "");

const variableOf: Record<string, HostVariable> = { css: "la_css", quarrow: "la_quarrow" };

/** The address of a call for another tool. */
export function buildExportUrl(record: ApiCallRecord, useVariables: boolean, appCtx: Hosts): ExportUrl {
  const { origUrl } = record;
  // Some services have a host of their own, for which there is no variable.
  const isElsewhere =
    origUrl !== "" && !Object.values(platformHosts(appCtx)).some((host) => host && origUrl.startsWith(host));
  if (record.isBackend || isElsewhere)
    return { raw: origUrl, host: withoutScheme(origUrl).split("/")[0] ?? "" };

  const base = hostAddress(variableOf[record.service] ?? "la_host", useVariables, appCtx);
  return {
    raw: base + record.url + (record.params && `?${record.params}`),
    host: withoutScheme(base).split("."),
  };
}
