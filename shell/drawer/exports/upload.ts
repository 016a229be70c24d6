import { type ApiCallRecord, maskSecrets } from "#shell/net";

/** One part of a multipart form: a text, or a file that the user of the export has to supply under this name. */
export interface FormPart {
  name: string;
  value: string;
  isFile: boolean;
  /** Media type of a file; "" if unknown. */
  type?: string;
  /** Content of a JSON file. Screens send what the user has chosen as such files, which are on no disk. */
  text?: string;
}

export type Upload =
  { kind: "multipart"; parts: FormPart[] } | { kind: "file"; fileName: string; type: string };

/** What a call uploaded, as far as it is known; undefined for any other body. */
export async function uploadOf({ data, sent }: ApiCallRecord): Promise<Upload | undefined> {
  if (data === "file-content") {
    const file = sent?.data;
    const fileName = file instanceof File ? file.name : "content";
    return { kind: "file", fileName, type: file instanceof Blob ? file.type : "" };
  }
  if (data !== "form-data") return undefined;
  const entries = sent?.data instanceof FormData ? [...sent.data] : [];
  return { kind: "multipart", parts: await Promise.all(entries.map(readPart)) };
}

/** Bytes of a JSON file that is written into a copied call. Shells take little more. */
const maxText = 100_000;

async function readPart([name, value]: [string, FormDataEntryValue]): Promise<FormPart> {
  if (value instanceof File) {
    const part = { name, value: value.name, isFile: true, type: value.type };
    if (value.type !== "application/json" || value.size > maxText) return part;
    const text = await value.text().catch(() => undefined);
    return text === undefined ? part : { ...part, text: String(maskSecrets(text)) };
  }
  const masked = maskSecrets({ [name]: maskSecrets(value) }) as Record<string, string>;
  return { name, value: masked[name] ?? "", isFile: false };
}

/** Tools write the content type of a form themselves, with its boundary. */
export const headersFor = (header: Record<string, string>, upload: Upload | undefined): [string, string][] =>
  Object.entries(header).filter(([name]) => upload?.kind !== "multipart" || !/^content-type$/i.test(name));
