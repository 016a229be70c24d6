const order = ["rail", "tabs", "screen", "details", "drawer"];

/** Where the developer was in a region, or would begin in its list. */
const current = "[aria-current=page], [aria-selected=true], tbody tr[tabindex='0']";

const focusable = "a[href], button:not(:disabled), input:not(:disabled), select, textarea, [tabindex='0']";

const visible = (element: HTMLElement) => element.checkVisibility();

/** Moves the focus to the next region of the window, or with `step` -1 to the one before. */
export function focusNextRegion(step: 1 | -1): void {
  const regions = order
    .map((name) => document.querySelector<HTMLElement>(`[data-region=${name}]`))
    .filter((region) => region !== null && visible(region)) as HTMLElement[];
  const inside = regions.findLastIndex((region) => region.contains(document.activeElement));
  for (let turn = 1; turn <= regions.length; turn++) {
    const next = regions[(inside + step * turn + regions.length * 2) % regions.length];
    const target =
      next?.querySelector<HTMLElement>(current) ??
      [...(next?.querySelectorAll<HTMLElement>(focusable) ?? [])].find(visible);
    if (target) {
      target.focus();
      return;
    }
  }
}
