/** A random version-4 UUID. Avoids `crypto.randomUUID`, which embedding pages served over plain HTTP lack. */
export function newId(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  // The version and the variant.
  bytes[6] = 0x40 | ((bytes[6] ?? 0) & 0x0f);
  bytes[8] = 0x80 | ((bytes[8] ?? 0) & 0x3f);
  const digits = Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, "$1-$2-$3-$4-");
}

/** A random UUID without its hyphens: 32 lower-case hexadecimal digits. */
export function newHexId(): string {
  return newId().replaceAll("-", "");
}
