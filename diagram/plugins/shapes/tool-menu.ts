import { listStep } from "#base/keys";
import { drawIcon } from "#diagram/view";

/** A button of a shape's menu. */
export interface Tool {
  readonly label: string;
  readonly icon: string | undefined;
  /** An extra class for hosts' stylesheets. */
  readonly className?: string;
  readonly color?: string | undefined;
  /** Starts a drag that does the same at a position of the user's choice. */
  press?(event: PointerEvent): void;
  run(): void;
}

export function createButton(
  { label, icon, className, color, press, run }: Tool,
  showsLabel: boolean,
): HTMLButtonElement {
  const button = document.createElement("button");
  button.type = "button";
  button.className = "Diagram_button";
  if (className) button.classList.add(className);
  button.append(drawIcon(icon, color));
  if (showsLabel) button.append(label);
  else {
    button.title = label;
    button.setAttribute("aria-label", label);
  }
  button.addEventListener("click", run);
  // For hosts' stylesheets.
  button.addEventListener("pointerenter", () => button.classList.add("Diagram_hover"));
  button.addEventListener("pointerleave", () => button.classList.remove("Diagram_hover"));
  if (press) button.addEventListener("pointerdown", press);
  return button;
}

/** Moves the focus between tools with the arrow keys. */
export function addMenuKeys(menu: HTMLElement, leave: () => void): void {
  menu.addEventListener("keydown", (event) => {
    const buttons = [...menu.querySelectorAll("button")];
    const step = listStep(event.key);
    const at = buttons.findIndex((button) => button.matches(":focus"));
    if (event.key === "Escape") leave();
    else if (step) buttons.at((at + step) % buttons.length)?.focus();
    else return;
    event.preventDefault();
    event.stopPropagation();
  });
}
