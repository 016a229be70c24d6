import { extensionOfType } from "#base/file";
import { writeDigits } from "#base/number";
import type { ApiCallRecord } from "#shell/net";

export const isTextType = (type: string): boolean => /^text\/|[/+](json|xml|javascript)$/.test(type);

/** A name for the content that a call returned: the last segment of its path that isn't just a verb. */
export function fileNameOf({ url, contentType }: ApiCallRecord): string {
  const segments = url
    .split("/")
    .filter((segment) => !["", "stream", "content", "download", "diagram"].includes(segment));
  const name = segments.at(-1) ?? "answer";
  if (/\.\w{2,5}$/.test(name)) return name;
  const extension = extensionOfType(contentType);
  return extension ? `${name}.${extension}` : name;
}

/** "512 bytes", "3.4 MB" */
export function sizeText(bytes: number): string {
  if (bytes < 1000) return `${bytes} bytes`;
  const unit = bytes < 1_000_000 ? "KB" : "MB";
  const size = (bytes / (unit === "KB" ? 1000 : 1_000_000)).toFixed(1);
  return `${writeDigits(size, { decimals: 1 })} ${unit}`;
}
