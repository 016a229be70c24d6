/** What the chips of an upload and the entries of its progress panel share. */
import { inlineKey, listStep } from "#base/keys";
import type { ControlStyles } from "../core/index.ts";
import base from "./file-list.css?inline";

export const fileListStyles: ControlStyles = { base };

const fileKinds: [kind: string, mimeType: RegExp][] = [
  ["image", /^image\//],
  ["media", /^(audio|video)\//],
  ["table", /spreadsheet|excel|csv/],
  ["archive", /zip|x-tar|compressed/],
  ["text", /^text\/|pdf|word|opendocument\.text|rtf/],
];

/** The class of the icon for a MIME type; empty for one that has only the general icon. */
export function getIconFromFileType(mimeType: string): string {
  const kind = fileKinds.find(([, pattern]) => pattern.test(mimeType))?.[0];
  return kind ? `kzr-file-type-${kind}` : "";
}

/** For the element whose children stand for files: the arrow keys move the focus among them. */
export function moveFocusByArrows(event: KeyboardEvent): void {
  const step = listStep(inlineKey(event));
  if (!step) return;
  event.preventDefault();
  event.stopPropagation();
  const items = [...(event.currentTarget as HTMLElement).children] as HTMLElement[];
  items[items.findIndex((item) => item.matches(":focus-within")) + step]?.focus();
}

/** Call before an item of such a list is removed: passes its focus to a neighbor, or else to `fallback`. */
export function releaseFocus(item: Element | undefined, fallback: HTMLElement): void {
  if (!item?.matches(":focus-within")) return;
  ((item.nextElementSibling ?? item.previousElementSibling ?? fallback) as HTMLElement).focus();
}
