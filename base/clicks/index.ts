/** For what takes something away, and would take the next thing, too, when it is pressed by a double click. */
export const isSecondClick = (event: object): boolean => "detail" in event && event.detail === 2;

/**
 * The second click of a double click presses no other button in `area` than the first one. When a row's button deletes
 * the row, the next row's button is under the pointer by then.
 */
export function ignoreStrayClicks(area: EventTarget): void {
  let pressed: EventTarget | undefined;
  const check = (event: Event) => {
    const button = event.composedPath().find((target) => target instanceof HTMLButtonElement);
    if (button && button !== pressed && isSecondClick(event)) {
      event.preventDefault();
      event.stopImmediatePropagation();
    } else pressed = button;
  };
  area.addEventListener("click", check, { capture: true });
}
