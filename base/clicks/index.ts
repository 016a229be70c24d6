export { afterRelease, isButtonPressed } from "./pressed-button.ts";

/**
 * For what takes something away, and would take the next thing, too, when it is pressed by a double click, for what stops
 * what it has started, and for what warns before it is pressed again.
 */
export const isSecondClick = (event: object): boolean => "detail" in event && event.detail === 2;

/**
 * Calls `run` if the click that `area` has just got is the first one of a double click, and the second one lands outside:
 * what the first one shows may have come under the pointer.
 */
export function onStraySecondClick(area: Element, run: () => void): void {
  const ending = new AbortController();
  const follow = (event: MouseEvent) => {
    const isStray = isSecondClick(event) && !area.contains(event.target as Node);
    if (!isStray || event.type === "dblclick") ending.abort();
    if (isStray && event.type === "dblclick") run();
    // It marks no word there, either.
    else if (isStray) event.preventDefault();
  };
  for (const type of ["mousedown", "dblclick"] as const)
    window.addEventListener(type, follow, { capture: true, signal: ending.signal });
}

// A grid's cell shows its text in a label of nothing, which a field takes the place of.
const buttons =
  "button, label[for], label:has(input), [type=checkbox], [type=radio], [role=menuitem], [role=option], [role=radio]";

const buttonOf = (event: Event): EventTarget | undefined =>
  event.composedPath().find((target) => target instanceof Element && target.matches(buttons));

/**
 * The second click of a double click presses no other button, option or check box in `area` than the first one, and opens
 * nothing beside that. When a row's button ends the row, the next row is under the pointer by then, and when an option
 * closes its list, what lay behind it. Nor does it close the menu that the first one has opened.
 */
export function ignoreStrayClicks(area: EventTarget): void {
  let first: EventTarget | undefined;
  let second: EventTarget | undefined;
  let isBesideMenu = false;
  let wasBesideMenu = false;
  const press = (event: Event) => {
    const button = buttonOf(event);
    // The click that only closes a menu is often followed by one on what lay behind it.
    first = isBesideMenu ? button : second;
    second = button;
    wasBesideMenu = isBesideMenu;
    isBesideMenu = event.target instanceof Element && event.target.matches(".MuiBackdrop-root");
  };
  const check = (event: Event) => {
    const closesOpened = isBesideMenu && !wasBesideMenu;
    const isStray = first !== second && (event.type === "click" ? second : first);
    if (!isSecondClick(event) || !(isStray || closesOpened)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  // Not every press ends in a click: what is pressed may be drawn anew.
  area.addEventListener("pointerdown", press, { capture: true });
  for (const type of ["click", "dblclick"]) area.addEventListener(type, check, { capture: true });
}
