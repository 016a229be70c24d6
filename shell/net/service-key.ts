import { installationSetting } from "#shell/settings";

/** The short name of the service that an address belongs to: css, quarrow, or the start of its path. */
export function serviceKey(address: string): string {
  const [host = "", ...path] = address.replace(/^[a-z]{4,5}:\/\//, "").split(/[/?]/);
  if (host.startsWith("css.") || host === installationSetting("REACT_APP_PROGRAM_CSS_HOST")) return "css";
  if (host.startsWith("quarrow.")) return "quarrow";
  return path[0]?.split("-")[0] ?? "";
}

/** Path and query of an absolute address. */
export function splitAddress(address: string): { url: string; params: string } {
  const [, url = "", params = ""] = /^[a-z]{4,5}:\/\/[^/?]*([^?]*)\??([\s\S]*)$/.exec(address) ?? [];
  return { url, params };
}
