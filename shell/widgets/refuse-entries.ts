import { whileSaving } from "./guard/unsaved-work.ts";
import { reportWrongEntry } from "./wrong-entry.ts";

const fields = "input, textarea, select, [contenteditable], [role=combobox]";
const buttons = "button, [role=button]";

/** Keys that leave a field as it is, such as F5. What a shortcut would enter is refused when it arrives. */
const isHarmless = ({ key, ctrlKey, metaKey }: KeyboardEvent): boolean =>
  ctrlKey || metaKey || /^(Tab|Escape|F\d+)$/.test(key);

/**
 * Refuses entries in a part of the page until the work has ended. It has taken what was entered before, and the part may
 * close after it, so what comes later would be lost. Buttons can change entries too; only those that come with the work
 * can be pressed, such as one that stops it. Half a date can't be taken, so the work doesn't begin with one.
 */
export async function refuseEntries<Result>(
  part: Element | null | undefined,
  work: () => Result,
): Promise<Awaited<Result> | undefined> {
  if (reportWrongEntry(part?.querySelectorAll("input") ?? [])) return;
  const end = new AbortController();
  const earlier = new Set(part?.querySelectorAll(buttons));
  const refuse = (event: Event) => {
    if (event instanceof KeyboardEvent && isHarmless(event)) return;
    const [target] = event.composedPath();
    if (!(target instanceof Element)) return;
    const button = target.closest(buttons);
    const isInControl = target.getRootNode() !== part?.getRootNode();
    if (!isInControl && !target.closest(fields) && !(button && earlier.has(button))) return;
    event.preventDefault();
    event.stopPropagation();
  };
  for (const type of ["keydown", "beforeinput", "mousedown", "click"])
    part?.addEventListener(type, refuse, { capture: true, signal: end.signal });
  try {
    return await whileSaving(async () => work());
  } finally {
    end.abort();
  }
}
