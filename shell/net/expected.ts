import type { JsonRecord } from "#base/json";

interface Response {
  status: number;
  headers: Record<string, string>;
  data: unknown;
}

/** What a request expects. A response that doesn't fit is a failure, also with a 2xx status. */
export interface Expected<Data> {
  /** Any 2xx status by default. */
  statuses?: readonly number[];
  /** Turns the response into the caller's type; null when it doesn't fit. */
  read(response: Response): Data | null;
}

const isJson = (data: unknown): data is object =>
  typeof data === "object" && data !== null && !(data instanceof Blob);

/** Gateways and sign-in portals answer with such pages in place of a service. */
export const isHtmlPage = ({ headers }: Response): boolean =>
  headers["content-type"]?.startsWith("text/html") === true;

/** A JSON object that `read` accepts. */
export const expectJson = <Data>(
  read: (body: JsonRecord) => Data | null,
  ...statuses: number[]
): Expected<Data> => ({
  statuses: statuses.length > 0 ? statuses : undefined,
  read: ({ data }) => (isJson(data) && !Array.isArray(data) ? read(data as JsonRecord) : null),
});

/** Data of any form, such as a list or a text, but neither a file nor an HTML page. */
export const expectData = (...statuses: number[]): Expected<unknown> => ({
  statuses,
  read: (response) => (isHtmlPage(response) || response.data instanceof Blob ? null : (response.data ?? "")),
});

/** One of the given statuses, or any 2xx status, for a change whose response body isn't needed. */
export const expectStatus = (...statuses: number[]): Expected<true> => ({
  statuses: statuses.length > 0 ? statuses : undefined,
  read: (response) => (isHtmlPage(response) && response.data !== "" ? null : true),
});

/** Any confirmation of a change: a JSON body, or no body with a status other than 200. */
export const expectConfirmation: Expected<true> = {
  read: ({ status, data }) => (isJson(data) || (data === "" && status !== 200) ? true : null),
};

/** A file; the request needs `responseType: "blob"`. An HTML page fits only if `mimeType` announces one. */
export const expectFile = (mimeType = ""): Expected<Blob> => ({
  read: (response) =>
    response.data instanceof Blob && (!isHtmlPage(response) || mimeType.startsWith("text/html"))
      ? response.data
      : null,
});

/** A file that can't be empty, such as a generated document. */
export const expectFilledFile = (mimeType = ""): Expected<Blob> => ({
  read(response) {
    const file = expectFile(mimeType).read(response);
    return file?.size ? file : null;
  },
});

/** Every 2xx response, for callers that only show or pass on the body. */
export const expectAnything: Expected<unknown> = { read: ({ data }) => data ?? "" };
