/*
 * Breaks one chosen call on its way through `/proxy`, while the calls before and after it go on to
 * the other routes.
 */
import type { Page, Route } from "playwright-core";

/** Hands the next call whose method and address match to `fail`. */
export async function failNext(
  page: Page,
  call: RegExp,
  fail: (route: Route) => Promise<void>,
): Promise<void> {
  let isUsed = false;
  await page.route("**/proxy", (route) => {
    const request = route.request();
    if (isUsed || !call.test(`${request.method()} ${request.headers().qvproxyurl}`)) return route.fallback();
    isUsed = true;
    return fail(route);
  });
}

export const cutConnection = (route: Route) => route.abort();
/**
 * The request still reaches the service and takes effect there; the page just never gets the
 * answer.
 */
export const loseResponse = (route: Route) => route.fetch().then(() => route.abort());
export const sendWebPage = (route: Route) =>
  route.fulfill({ contentType: "text/html", body: "<html></html>" });
