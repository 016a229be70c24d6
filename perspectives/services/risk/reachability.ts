import { send } from "#shell/net";

/** Milliseconds. */
const timeout = 15_000;

const withoutVerdict = (entry: string): string => entry.split("|")[0] ?? "";

/** The address in an entry "<kind>: <value>", if the kind or the value says that it is one. */
export function addressOf(entry: string): string | undefined {
  const [, kind = "", value = ""] = /^(.*?): (\S+)\s*$/.exec(withoutVerdict(entry)) ?? [];
  const isAddress =
    /(?:^|[\W_])(?:url|uri|domain|website)s?$/i.test(kind) || /^(?:https?:\/\/|www\.)/.test(value);
  return isAddress ? value : undefined;
}

/** What to call for an address: http or https only, and without the user name and password that it may hold. */
export function checkedUrl(address: string): string | undefined {
  const trimmed = address.trim();
  const complete = /^[a-z]{4,5}:\/\//.test(trimmed) ? trimmed : `https://${trimmed}`;
  if (!/^https?:/.test(complete) || !URL.canParse(complete)) return undefined;
  return Object.assign(new URL(complete), { username: "", password: "" }).href;
}

/**
 * Calls the addresses among the entries, one after another, and reports the entries after each verdict. The addresses
 * come from foreign documents: call this only when the user asks for it.
 */
export async function checkAddresses(
  entries: string[],
  signal: AbortSignal,
  onChange: (entries: string[]) => void,
): Promise<void> {
  let checked = entries;
  for (const [index, entry] of entries.entries()) {
    const address = addressOf(entry);
    if (address === undefined) continue;
    const verdict = await verdictOn(address, signal);
    if (signal.aborted) return;
    checked = checked.with(index, `${withoutVerdict(entry)} | ${verdict}`);
    onChange(checked);
  }
}

/** The call carries no token and isn't recorded in the API Drawer. */
async function verdictOn(address: string, signal: AbortSignal): Promise<string> {
  const url = checkedUrl(address);
  if (!url) return "is not checked: it is no http or https address";
  const response = await send(
    { method: "get", url, headers: { Accept: "*/*" }, responseType: "blob", timeout },
    signal,
  );
  console.log(url, response);
  const verdict = response.message === undefined ? "is reachable" : "is not reachable";
  return response.status > 0 ? `${verdict} (${response.status})` : verdict;
}
