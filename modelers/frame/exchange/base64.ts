/** Text from the Base64 form of its UTF-8 bytes; nothing if it is none. */
export function textFromBase64(content: string): string | undefined {
  try {
    return new TextDecoder().decode(Uint8Array.from(atob(content), (byte) => byte.charCodeAt(0)));
  } catch {
    return undefined;
  }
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
