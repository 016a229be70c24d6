/** The buttons and selectors of the designer's own bars. */

import { html, nothing } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { classNames } from "#base/class-names";
import type { Choice } from "../services/index.ts";

/** Takes an element out of the layout because the configuration has switched it off. */
export const hiddenUnless = (isShown: boolean): string => (isShown ? "" : "kzrd-system-config-hidden");

/** `path` is an outline on a grid of 16 by 16. */
export function renderIcon(path: string): unknown {
  return html`<svg class="kzrd-icon" viewBox="0 0 16 16" aria-hidden="true"><path d=${path} /></svg>`;
}

interface IconButton {
  label: string;
  /** See `renderIcon`. */
  icon: string;
  run(): unknown;
  className?: string;
  isDisabled?: boolean;
  /** Only for a button that can be on. */
  isPressed?: boolean;
  /** For a modal dialog, which covers the designer's tooltip. */
  hasTitle?: boolean;
}

export function renderIconButton({
  label,
  icon,
  run,
  className,
  isDisabled,
  isPressed,
  hasTitle,
}: IconButton): unknown {
  return html`<button
    type="button"
    class=${classNames("kzrd-toolbox-action-button kzrd-has-tooltip", className)}
    aria-label=${label}
    title=${hasTitle ? label : nothing}
    aria-pressed=${isPressed ?? nothing}
    ?disabled=${isDisabled}
    @click=${run}
  >${renderIcon(icon)}</button>`;
}

interface Selector {
  className: string;
  label: string;
  /** Stands in the place of the label's text. */
  icon?: string;
  choices: readonly Choice[];
  value: string;
  choose(value: string): unknown;
}

/** A value that isn't among the choices is listed too, so that the selector shows what is in effect. */
export function renderSelector({ className, label, icon, choices, value, choose }: Selector): unknown {
  const all = choices.some((choice) => choice.value === value)
    ? choices
    : [{ value, text: value }, ...choices];
  return html`<label class="kzrd-selector ${className}">
    ${icon ? renderIcon(icon) : label}
    <select
      class="kzrd-has-tooltip"
      aria-label=${label}
      @change=${(event: Event) => choose((event.target as HTMLSelectElement).value)}
    >${all.map(
      (choice) =>
        html`<option value=${choice.value} .selected=${live(choice.value === value)}>${choice.text}</option>`,
    )}</select>
  </label>`;
}
