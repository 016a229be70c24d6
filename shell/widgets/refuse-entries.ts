const fields = "input, textarea, select, [contenteditable], [role=combobox]";
const leaves = new Set(["Tab", "Escape"]);

/**
 * Refuses entries in a part of the page until the work has ended. It has taken what was entered before, and the part may
 * close after it, so what comes later would be lost.
 */
export async function refuseEntries<Result>(
  part: Element | null | undefined,
  work: () => Result,
): Promise<Awaited<Result>> {
  const end = new AbortController();
  const refuse = (event: Event) => {
    if (event instanceof KeyboardEvent && leaves.has(event.key)) return;
    if (!(event.target instanceof Element) || !event.target.closest(fields)) return;
    event.preventDefault();
    event.stopPropagation();
  };
  for (const type of ["keydown", "beforeinput", "mousedown", "click"])
    part?.addEventListener(type, refuse, { capture: true, signal: end.signal });
  try {
    return await work();
  } finally {
    end.abort();
  }
}
