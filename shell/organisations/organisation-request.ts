import {
  type ApiRequest,
  type ApiResult,
  type Expected,
  notifyFailure,
  type RequestOptions,
  send,
  toResult,
  withCallback,
} from "#shell/net";

/** Sends at once and records nothing: there is no API Drawer in this window. */
export async function organisationRequest<Data>(
  apiRequest: ApiRequest,
  expected: Expected<Data>,
  { quiet }: RequestOptions = {},
): Promise<ApiResult<Data>> {
  const { signal = new AbortController().signal } = apiRequest;
  const result = toResult(await send(apiRequest, signal), expected);
  if (!result.ok && !signal.aborted) {
    console.log("ERROR running the call", result);
    if (!quiet) notifyFailure(result);
  }
  return result;
}

/**
 * The same with a callback, in the form of `runRequest`. The names of replacements are patterns. The window itself takes
 * `organisationRequest`.
 */
export const runOrganisationRequest = withCallback(organisationRequest, {
  hasPatterns: true,
  errorLabel: "Res processing error",
});
