/** How the forms client and its forms reach the platform: through the request runner, like every screen. */
import { readRecord, readText } from "#base/json";
import { messageOf } from "#base/result";
import type { ControlConfig, RequestFunction } from "#forms/client";
import { notify } from "#shell/context";
import { expectConfirmation, type Method, request, serviceRequest } from "#shell/net";

/** The client reports a failure. Without an answer of the service itself, the promise rejects as that of `fetch` does. */
export const sendFormsRequest: RequestFunction = async (url, { method = "GET", headers, body }) => {
  const options = {
    headers: headers as Record<string, string>,
    data: typeof body === "string" ? JSON.parse(body) : undefined,
    isAction: method !== "GET",
  };
  const call = serviceRequest(method.toLowerCase() as Method, url, options);
  const answer = await request(
    call,
    { read: (response) => expectConfirmation.read(response) && response.data },
    { quiet: true },
  );
  if (answer.ok) return Response.json(answer.data || {});
  if (answer.status < 400) throw new Error(answer.reason);
  // The reason of a refusal also tells whom to ask.
  const own = answer.status === 403 ? "" : readText(readRecord(answer.data).message);
  const message = own || answer.reason;
  return Response.json({ message }, { status: answer.status });
};

/** Where drop-downs find dictionary values, users and groups. */
export function optionSources(baseUrl: string): ControlConfig {
  const base = `${baseUrl}/ui/v2`;
  const root = "_embedded.collection";
  const errorCallback = (error: unknown) =>
    readRecord(error).status === 404
      ? notify("warning", `A choice in this form no longer exists.|${messageOf(error)}`)
      : notify("error", `The options could not be loaded.|${messageOf(error)}`);
  const people = (path: string) => ({
    config: { uri: `${base}/${path}?query=$query`, idUri: `${base}/${path}/$query`, root },
    errorCallback,
  });
  return {
    dataSource: {
      users: people("users"),
      groups: people("groups"),
      usersandgroups: people("usersandgroups"),
    },
    dictionary: {
      uri: `${base}/dictionaries`,
      valueSearchUri: `${base}/dictionaries/{id}/values?locale={locale}&query={query}`,
      valueDetailUri: `${base}/dictionaries/{id}/values/{value}?locale={locale}`,
      root,
      errorCallback,
    },
  };
}
