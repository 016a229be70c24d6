/** How the panel shows some content. */
export type PreviewKind = "image" | "pdf" | "json" | "text";

/** The first that fits holds. */
const mediaTypes: [RegExp, PreviewKind][] = [
  [/^image\/(?:png|jpeg|gif|webp|avif|bmp|svg\+xml)$/, "image"],
  [/^application\/pdf$/, "pdf"],
  [/[/+]json$/, "json"],
  [/^text\/|[/+]xml$|javascript$|yaml$/, "text"],
];

/** How this browser can show content of a media type; nothing when it can't. */
export function previewKind(mediaType: string): PreviewKind | undefined {
  const [plain = ""] = mediaType.toLowerCase().split(";");
  const kind = mediaTypes.find(([pattern]) => pattern.test(plain.trim()))?.[1];
  return kind === "pdf" && !navigator.pdfViewerEnabled ? undefined : kind;
}
