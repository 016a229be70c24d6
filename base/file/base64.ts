import { readAsDataUrl } from "./data-url.ts";

/** Decodes Base64 as UTF-8; `undefined` for invalid Base64. */
export function textFromBase64(content: string): string | undefined {
  let bytes: string;
  try {
    bytes = atob(content);
  } catch {
    return undefined;
  }
  const buffer = new Uint8Array(bytes.length);
  for (let index = 0; index < bytes.length; index++) buffer[index] = bytes.charCodeAt(index);
  return new TextDecoder().decode(buffer);
}

/** Encodes a text's UTF-8 bytes. */
export const textToBase64 = (text: string): string =>
  btoa(Array.from(new TextEncoder().encode(text), (byte) => String.fromCharCode(byte)).join(""));

/** The file's bytes in Base64, whatever its media type; `undefined` if it can't be read. */
export const fileToBase64 = (file: Blob): Promise<string | undefined> =>
  readAsDataUrl(file).then(
    (url) => url.split(";base64,")[1] ?? "",
    () => undefined,
  );
