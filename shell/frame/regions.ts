/** `values` are those of a document, beside its pages. */
const order = ["rail", "tabs", "screen", "values", "details", "drawer"];

/** The element that gets the focus when a region is entered. */
const current =
  "[aria-current=page], [aria-selected=true], tbody tr[tabindex='0'], [data-region=values] [aria-current=true]";

const focusable = "a[href], button:not(:disabled), input:not(:disabled), select, textarea, [tabindex='0']";

/** `data-own-keys` marks an embedded editor, whose fields and tools lie in a shadow root. */
const field = "input, select, textarea, [contenteditable=true], [data-own-keys], [data-own-keys] *";

/** Screens that are open behind others stay in the page, so the first match may be out of sight. */
const findVisible = (selector: string, parent: ParentNode = document): HTMLElement | undefined =>
  [...parent.querySelectorAll<HTMLElement>(selector)].find((element) => element.checkVisibility());

const findRegion = (name: string) => findVisible(`[data-region=${name}]`);

/** The elements of a region that lies in another one are only its own. */
function entryOf(region: HTMLElement): HTMLElement | undefined {
  const findOwn = (selector: string) =>
    [...region.querySelectorAll<HTMLElement>(selector)].find(
      (element) => element.checkVisibility() && element.closest("[data-region]") === region,
    );
  return findOwn(current) ?? findOwn("[data-region=values] td input") ?? findOwn(focusable);
}

/** Moves the focus to the next region of the window, or with `step` -1 to the one before. */
export function focusNextRegion(step: 1 | -1): void {
  const regions = order.map(findRegion).filter((region) => region !== undefined);
  const inside = regions.findLastIndex((region) => region.contains(document.activeElement));
  for (let turn = 1; turn <= regions.length; turn++) {
    const next = regions[(inside + step * turn + regions.length * 2) % regions.length];
    const target = next && entryOf(next);
    if (target) {
      target.focus();
      // As after Tab, so that what is typed replaces the value.
      if (target instanceof HTMLInputElement) target.select();
      return;
    }
  }
}

/**
 * When the element with the focus is removed or disabled, the region that it was in gets the focus itself, so that a key
 * pressed meanwhile does nothing. `focusIfLost` still finds a better place. A region that has gone too, such as a panel
 * that its button closes, leaves the focus to the screen.
 */
export function keepFocus(signal: AbortSignal): void {
  let region: string | undefined;
  let frame = 0;
  const restore = () => {
    frame = 0;
    if (document.activeElement?.matches(":disabled")) {
      // The browser may take the focus from it only after some frames.
      frame = requestAnimationFrame(restore);
      return;
    }
    if (region === undefined || document.activeElement !== document.body) return;
    const left = findRegion(region);
    const screen = findRegion("screen");
    const target = left ?? (screen && entryOf(screen));
    // Behind an open dialog the page is hidden from assistive technology.
    if (!target || target.closest("[aria-hidden=true]")) return;
    if (target === left) {
      left.tabIndex = -1;
      left.addEventListener("blur", () => left.removeAttribute("tabindex"), { once: true, signal });
    }
    target.focus({ preventScroll: true });
  };
  const changes = new MutationObserver(() => {
    // The second frame leaves the first to those who know a better place.
    frame ||= requestAnimationFrame(() => {
      frame = requestAnimationFrame(restore);
    });
  });
  changes.observe(document.body, { subtree: true, childList: true, attributeFilter: ["disabled", "hidden"] });
  signal.addEventListener("abort", () => {
    changes.disconnect();
    cancelAnimationFrame(frame);
  });
  const remember = (event: Event) => {
    const target = event.target as Element;
    const name = target.closest<HTMLElement>("[data-region]")?.dataset.region ?? "screen";
    // An embedded editor looks after its focus itself, and takes keys from the page while nothing has it.
    region = target.shadowRoot ? undefined : name;
  };
  document.addEventListener("focusin", remember, { signal });
  // A press beside all controls takes the focus away on purpose.
  document.addEventListener(
    "pointerdown",
    ({ target }) => {
      if (!(target as Element).closest(`${focusable}, label, [tabindex]`)) region = undefined;
    },
    { signal },
  );
}

/** Whether a field has the focus; keys such as Escape are then left to it. */
export const isTyping = (): boolean => document.activeElement?.matches(field) === true;

/** Closes the details beside a list, unless the user is writing, and gives the list the focus. */
export function closeDetails(): boolean {
  const details = findRegion("details");
  const close = details && findVisible("header .close", details);
  if (!close || isTyping()) return false;
  const screen = findRegion("screen");
  if (screen) entryOf(screen)?.focus();
  close.click();
  return true;
}
