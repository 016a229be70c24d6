/** How the panel shows some content. */
export type PreviewKind = "image" | "pdf" | "json" | "text";

/** The first match wins. */
const mediaTypes: [RegExp, PreviewKind][] = [
  [/^image\/(?:png|jpeg|gif|webp|avif|bmp|svg\+xml)$/, "image"],
  [/^application\/pdf$/, "pdf"],
  [/[/+]json$/, "json"],
  [/^text\/|[/+]xml$|javascript$|yaml$/, "text"],
];

/** How this browser can show content of a media type; undefined if it can't. */
export function previewKind(mediaType: string): PreviewKind | undefined {
  const [plain = ""] = mediaType.toLowerCase().split(";");
  const kind = mediaTypes.find(([pattern]) => pattern.test(plain.trim()))?.[1];
  return kind === "pdf" && !navigator.pdfViewerEnabled ? undefined : kind;
}
