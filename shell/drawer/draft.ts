import type { ApiCallRecord } from "#shell/net";

/** A recorded HTTP call as the developer edits it. */
export interface Draft {
  method: string;
  /** Scheme and host. */
  origin: string;
  /** Path and query, or a whole address that the developer has entered instead. */
  address: string;
  header: Record<string, string>;
  /** Text of the body; "" for none. */
  body: string;
}

/** Placeholders for bodies that aren't recorded. These are resent unchanged and can't be edited. */
export const isOpaqueBody = ({ data }: ApiCallRecord): boolean =>
  data === "form-data" || data === "file-content";

const hasNoBody = (data: unknown) => data === "none" || data === undefined || data === null || data === "";

export function bodyText(data: unknown): string {
  if (hasNoBody(data)) return "";
  return typeof data === "object" ? JSON.stringify(data, null, 2) : String(data);
}

/** The recorded scheme and host, unless the address names its own. */
export const originOf = ({ origin, address }: Draft): string =>
  /^\s*https?:\/\//i.test(address) ? "" : origin;

/** The address to call. A browser would end it at a "#". */
export const urlOf = (draft: Draft): string =>
  (originOf(draft) + draft.address).trim().replaceAll("#", "%23");

/** Browsers send none with these methods. */
export const canHaveBody = ({ method }: Draft): boolean => method !== "get" && method !== "head";

export const toDraft = (record: ApiCallRecord): Draft => ({
  method: record.method.toLowerCase(),
  origin: /^[a-z]+:\/\/[^/?]*/.exec(record.origUrl)?.[0] ?? "",
  address: record.url + (record.params && `?${record.params}`),
  header: record.header,
  body: isOpaqueBody(record) ? "" : bodyText(record.data),
});

/**
 * Changes, adds or removes a header: with an old name that header is renamed in its place, or dropped when the new
 * name is empty. The header for a JSON body brings an empty body along where there is none.
 */
export function editRecordHeader(draft: Draft, oldName: string, newName: string, value: string): Draft {
  const { header } = draft;
  const isJson = newName.toLowerCase() === "content-type" && value.toLowerCase() === "application/json";
  const body = isJson && draft.body === "" ? "{}" : draft.body;
  if (oldName) {
    const entries = Object.entries(header).flatMap(([name, present]) => {
      if (name !== oldName) return [[name, present]];
      return newName ? [[newName, value]] : [];
    });
    return { ...draft, header: Object.fromEntries(entries), body };
  }
  return newName && value ? { ...draft, header: { ...header, [newName]: value }, body } : draft;
}

export interface Parameter {
  name: string;
  value: string;
}

const decoded = (text: string) => {
  try {
    return decodeURIComponent(text.replaceAll("+", " "));
  } catch {
    return text;
  }
};

/** The query of an address, row by row and readable. */
export function readParameters(address: string): Parameter[] {
  const query = address.split("?").slice(1).join("?");
  if (!query) return [];
  return query.split("&").map((part) => {
    const [name = "", ...value] = part.split("=");
    return { name: decoded(name), value: decoded(value.join("=")) };
  });
}

/** Sets a query parameter, or removes it if its name is empty. The others keep their encoding. */
export function editParameter(address: string, index: number, { name, value }: Parameter): string {
  const [path = "", ...rest] = address.split("?");
  const parts = rest.length > 0 && rest.join("?") !== "" ? rest.join("?").split("&") : [];
  const part = `${encodeURIComponent(name)}=${encodeURIComponent(value)}`;
  const query = parts.toSpliced(index, 1, ...(name ? [part] : [])).join("&");
  return query ? `${path}?${query}` : path;
}
