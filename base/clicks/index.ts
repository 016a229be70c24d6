/** For what takes something away, and would take the next thing, too, when it is pressed by a double click. */
export const isSecondClick = (event: object): boolean => "detail" in event && event.detail === 2;

/**
 * The second click of a double click presses no other button in `area` than the first one, and opens nothing beside that.
 * When a row's button ends the row, the next row is under the pointer by then.
 */
export function ignoreStrayClicks(area: EventTarget): void {
  let pressed: EventTarget | undefined;
  const check = (event: Event) => {
    const button = event.composedPath().find((target) => target instanceof HTMLButtonElement);
    const isStray =
      button !== pressed && isSecondClick(event) && (event.type === "dblclick" ? pressed : button);
    if (isStray) {
      event.preventDefault();
      event.stopImmediatePropagation();
    } else if (!isSecondClick(event)) pressed = button;
  };
  for (const type of ["click", "dblclick"]) area.addEventListener(type, check, { capture: true });
}
