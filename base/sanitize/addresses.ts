/** The absolute form of an http or https address; the empty text for anything else. */
export function filterHttpUrl(url: unknown): string {
  if (typeof url !== "string" || url.trim() === "" || !URL.canParse(url, location.href)) return "";
  const { protocol, href } = new URL(url, location.href);
  return protocol === "http:" || protocol === "https:" ? href : "";
}

/** Style declarations without references to other files: no `url(…)` or `image-set(…)`, and no escapes to spell them. */
export function sanitizeStyleText(style: unknown): string {
  if (typeof style !== "string") return "";
  // CSS closes a parenthesis that is left open, and removing one reference can join its neighbors to another.
  const cleaned = style.replace(/\\|(?:url|image-set)\s*\([^)]*\)?/gi, "");
  return cleaned === style ? style : sanitizeStyleText(cleaned);
}
