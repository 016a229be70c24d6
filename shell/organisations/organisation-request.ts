import { notify } from "#shell/context";
import type { ApiRequest } from "#shell/net";
import { type ApiResult, failureReason, type RequestOptions, runThrough, send } from "#shell/net";

/** Sends at once and records nothing: there is no API Drawer in this window. */
async function request<Data>(
  apiRequest: ApiRequest,
  { quiet }: RequestOptions = {},
): Promise<ApiResult<Data>> {
  const { code, ...result } = await send(apiRequest, apiRequest.signal ?? new AbortController().signal);
  if (result.message !== undefined) {
    console.log("ERROR running the call", result);
    if (!quiet)
      notify(
        "error",
        `${failureReason(result)}|Code: ${result.status > 0 ? result.status : (code ?? "ERR")}`,
      );
  }
  return result as ApiResult<Data>;
}

export const runOrganisationRequest = runThrough(request);
