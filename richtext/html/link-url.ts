const schemes = ["https:", "http:", "mailto:", "tel:", "ftp:"];

/** The trimmed address if it is relative or has a harmless scheme, else the empty text. */
export function sanitizeLinkUrl(url: string | null | undefined): string {
  // Browsers skip control characters when they read the scheme.
  const address = (url ?? "").replace(/\p{Cc}/gu, "").trim();
  if (!/^[a-z][a-z\d+.-]*:/i.test(address)) return address;
  return URL.canParse(address) && schemes.includes(new URL(address).protocol) ? address : "";
}
