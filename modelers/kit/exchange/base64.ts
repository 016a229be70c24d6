/** Text from the Base64 form of its UTF-8 bytes; nothing if it is none. */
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

/** The bytes of a file, whatever type the system gives it; nothing if it can't be read. */
export function fileToBase64(file: File): Promise<string | undefined> {
  return new Promise((resolve) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result).split(",")[1] ?? "");
    reader.onerror = () => resolve(undefined);
    reader.readAsDataURL(file);
  });
}
