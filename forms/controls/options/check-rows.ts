/** What the multi-select and the simple list share: a list of values, and rows with check boxes. */
import type { ControlDefinition, Option } from "#forms/protocol";
import { areValuesEqual, type ControlElement } from "../core/index.ts";
import type { OptionConfig } from "./option-source.ts";

export const SELECT_ALL_VALUE = "__selectAll__";
export const CLEAR_ALL_VALUE = "__clearAll__";

/** A stored value as a new list. */
export function readSelection(value: unknown): unknown[] {
  if (Array.isArray(value)) return [...value];
  return (value ?? "") === "" ? [] : [value];
}

/** A new list without the value if it was there, else with it at the end. */
export function toggleValue(values: readonly unknown[], value: unknown): unknown[] {
  return values.includes(value) ? values.filter((other) => other !== value) : [...values, value];
}

/** The check boxes of a list. They only show the state: the row takes the clicks, the keys and the name. */
export class CheckRows {
  /** By row. A box is kept as long as its configuration is. */
  readonly checkConfigs: ControlDefinition[] = [];

  constructor(private readonly list: ControlElement<OptionConfig>) {}

  buildCheckControl(index: number, option: Option, state: boolean | "mixed"): unknown {
    const { list } = this;
    const attributes = {
      inert: "",
      value: String(state),
      "data-select-all": option.value === SELECT_ALL_VALUE ? "true" : undefined,
    };
    const definition = this.#buildCheckConfigs(index, option);
    return list.qz5SingletonControlsRenderHelper.renderControl(list, { definition, attributes });
  }

  #buildCheckConfigs(index: number, { text, value }: Option): ControlDefinition {
    const { id, readOnly, tooltip, textStyle } = this.list.config;
    const config = {
      type: "check-box",
      id: `${id}_${index}`,
      backgroundColor: "transparent",
      height: "32px",
      width: "100%",
      readOnly,
      tooltip,
      labelStyle: textStyle.replace("bold;", "bold!important;"),
      label: { text, position: "row-reverse" },
      value,
    };
    const kept = this.checkConfigs[index];
    if (kept && areValuesEqual(kept, config)) return kept;
    this.checkConfigs[index] = config;
    return config;
  }
}
