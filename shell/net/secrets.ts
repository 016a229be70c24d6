const names = ["client_secret", "password"];
const mask = "********";

/** Secrets in texts that are forms or JSON: what stands before the value, and the value. */
const inTexts = [
  new RegExp(`((?:^|&)(?:${names.join("|")})=)([^&]*)`, "g"),
  new RegExp(`("(?:${names.join("|")})"\\s*:\\s*")((?:[^"\\\\]|\\\\.)*)`, "g"),
];

/** A body as the API Drawer may show it. Values without secrets are returned as they are, not copied. */
export function maskSecrets<T>(body: T): T;
export function maskSecrets(body: unknown): unknown {
  if (typeof body === "string")
    return inTexts.reduce((text, secret) => text.replace(secret, (_, before) => before + mask), body);
  if (typeof body !== "object" || body === null) return body;
  const entries = Object.entries(body);
  const masked = entries.map(([name, value]) => (names.includes(name) && value ? mask : maskChild(value)));
  if (masked.every((value, index) => value === entries[index]?.[1])) return body;
  if (Array.isArray(body)) return masked;
  return Object.fromEntries(entries.map(([name], index) => [name, masked[index]]));
}

const maskChild = (value: unknown) => (typeof value === "object" ? maskSecrets(value) : value);

/** Puts the secrets of the text that was sent back where an edited copy of it still shows their masks. */
export function restoreSecrets(edited: string, sent: string): string {
  return inTexts.reduce((text, pattern) => {
    const secrets = new Map(
      [...sent.matchAll(pattern)].map(([, before, secret]) => [nameIn(before), secret]),
    );
    return text.replace(pattern, (found, before, value) =>
      value === mask ? before + (secrets.get(nameIn(before)) ?? mask) : found,
    );
  }, edited);
}

const nameIn = (before = "") => names.find((name) => before.includes(name));
