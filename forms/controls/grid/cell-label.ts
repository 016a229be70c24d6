/** The read-only view of a cell: a label that gives way to a control when its row is selected. */

import { html, nothing } from "lit-html";
import { classNames } from "#base/class-names";
import { readText } from "#base/json";
import { sanitizeStyleText, stripAllTags } from "#base/sanitize";
import type { ControlDefinition, Option } from "#forms/protocol";
import {
  type ControlElement,
  ControlsRenderer,
  composeErrorMessage,
  getColorIndicator,
  toBackgroundImage,
} from "../core/index.ts";
import { isBooleanCell, isNumericCell, processDisplayText } from "./cell-text.ts";
import { type Cell, getCellDefinition } from "./cells.ts";
import { type Column, idOf, titleOf } from "./columns.ts";

/**
 * Gives a label without text some content, as an ordinary space would collapse, and keeps a
 * currency symbol on the same line as its amount.
 */
const nonBreakingSpace = "\u00a0";

export function renderReadOnlyCell(
  grid: ControlElement,
  cell: Cell,
  column: Column,
  rowKey: string,
): unknown {
  // A cell can differ from its column after a change-presentation command, so type, format and
  // style are read from this combined definition and not from the column.
  const definition = getCellDefinition(column, cell);
  const { type = "" } = definition;
  const isSvgImage = type === "upload" && definition.format === "svg";
  const text = isSvgImage ? "" : getText(grid, cell, definition);
  // Only an empty text lets the placeholder in. The number 0 has become the text "0" by now and
  // therefore counts as content.
  const placeholder = text || isSvgImage ? "" : stripAllTags(cell.placeholder);
  const classes = classNames(
    cell.class,
    isNumericCell(definition) && "kzr-control-numeric",
    placeholder && "kzr-grid-placeholder",
    // The text of a checkbox is out of sight, not cut off.
    !isBooleanCell(definition) && "kzr-has-tooltip",
    `kzr-read-only-column-formatting kzr-table-row-${type} kzr-read-only-column-supports-activation`,
    definition.readOnly === true && "kzr-readonly",
    isBooleanCell(definition) && (text === "true" ? "kzr-checkbox-checked" : "kzr-checkbox"),
  );
  const image = isSvgImage
    ? getSvgImage(cell.value)
    : type === "color-picker"
      ? getColorIndicator(cell.value)
      : "";
  // Empty parts are dropped before joining, so a cell with neither style nor image gets an empty
  // string and no stray semicolon.
  const style = [sanitizeStyleText(definition.textStyle), image].filter(Boolean).join(";");
  // The content is the first that applies: the options of a list, the text, the placeholder, or a
  // space. Text goes in as text, so "<img src=x>" is shown literally. The error stands beside the
  // label, not inside it.
  return html`<label
    id="${idOf(column)}_${rowKey}"
    class=${classes}
    title=${stripAllTags(cell.tooltip) || nothing}
    .style=${style}
  >${renderOptions(cell, definition) ?? (text || placeholder || nonBreakingSpace)}</label>${renderError(grid, cell, column)}`;
}

function getText(grid: ControlElement, cell: Cell, definition: ControlDefinition): string {
  // An empty text returns before the symbol is added, so an empty cell shows no lone currency
  // sign. With "EUR" and an English locale, "1234.50" reads "€ 1,234.50".
  const text = processDisplayText(grid, cell, definition);
  if (!text || !cell.currencyCode) return text;
  const { locale } = grid.numberLocalizationHelper;
  return `${new ControlsRenderer().getCurrencySymbol(cell.currencyCode, locale)}${nonBreakingSpace}${text}`;
}

function renderError(grid: ControlElement, { errors }: Cell, column: Column): unknown {
  if (!errors?.errorCollection.length) return nothing;
  return html`<div class="kzr-error">${composeErrorMessage(grid, titleOf(column), errors)}</div>`;
}

/** A check list or radio list shows all of its options. */
function renderOptions({ options, value }: Cell, { type, textStyle }: ControlDefinition): unknown {
  // Must be undefined and not lit's nothing, because the caller's ?? goes on to the plain text
  // only for null or undefined.
  if (!options || (type !== "simple-list" && type !== "radio-group")) return undefined;
  const style = sanitizeStyleText(textStyle) || nothing;
  const checkOption = (option: Option) => {
    const isOn = Array.isArray(value)
      ? value.includes(option.value)
      : readText(value).includes(`${option.value}`);
    // The box carries the option's text as its aria-label; the visible text is hidden from screen
    // readers so that they don't read it twice.
    return html`<div class="${isOn ? "kzr-checkbox-checked" : "kzr-checkbox"} kzr-simple-list-checkbox"
        role="checkbox" aria-readonly="true" aria-checked=${isOn} aria-label=${option.text}></div>
      <div class="kzr-check-label" .style=${style} aria-hidden="true">${option.text}</div>`;
  };
  const radioOption = (option: Option) => {
    // Both sides are compared as strings, so a stored "1" chooses the option with the number 1.
    const isOn = String(option.value) === String(value);
    return html`<div class="${isOn ? "kzr-radio-on" : "kzr-radio-off"} kzr-radio"></div>
      <div class=${classNames("kzr-radio-label", isOn && "kzr-radio-on-bold")} .style=${style}
        aria-hidden=${!isOn}>${option.text}</div>`;
  };
  const row = `kzr-${type}-row`;
  // Each row but the last gets the gap class.
  return html`<div class="${row}-container">${options.map(
    (option, index) =>
      html`<div class=${classNames(row, index < options.length - 1 && `${row}-gap`)}>
        ${type === "simple-list" ? checkOption(option) : radioOption(option)}
      </div>`,
  )}</div>`;
}

function getSvgImage(value: unknown): string {
  const svg = readText(value);
  // Without an SVG this gives an empty string, which the caller leaves out of the style.
  return svg && `background: 10px center / 24px 24px no-repeat; ${toBackgroundImage(svg)}`;
}
