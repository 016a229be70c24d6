import type { ViewerState } from "./actions.ts";
import { app } from "./app.ts";
import { markup } from "./markup.ts";
import { search } from "./search.ts";

/**
 * The token headers for a request, as the host page has given them; none for a host that it hasn't named. The API client
 * sends "x-zbq-token" to the markup service only.
 */
export function selectTokenHeaders(state: ViewerState, url: string): Record<string, string> {
  const { customHeaders, publishingHost, tokenHosts = [] } = app.select(state);
  const known = ["", publishingHost, markup.select(state).host, search.select(state).host, ...tokenHosts];
  if (!known.some((address) => address !== undefined && originOf(address) === originOf(url))) return {};
  return Object.fromEntries(
    Object.entries(customHeaders).filter(([name]) =>
      ["authorization", "gkrtoken", "x-zbq-token"].includes(name),
    ),
  );
}

/** An address without a host is one of the page's own. */
function originOf(address: string): string | undefined {
  const page = globalThis.document?.baseURI;
  return URL.canParse(address, page) ? new URL(address, page).origin : undefined;
}
