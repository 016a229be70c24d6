import type { JsonRecord } from "#base/json";
import { createFormHost, type FormHost, type FormHostOptions } from "#forms/items";
import type { CommonConfig, ControlDefinition } from "#forms/protocol";
import { DEFAULT_THEME_NAME, ThemeManager } from "#forms/themes";
import type { FormControl } from "../form/index.ts";

/** A model and the controls that show it. */
export interface SampleForm extends FormHostOptions {
  /** They stand on a grid of two columns. */
  controls: ControlDefinition[];
  /** Values that break the schema's constraints, in place of those in `data`. */
  invalidData?: JsonRecord;
  commonConfig?: CommonConfig;
  /** Supplies what only a host can, before the form shows. */
  prepare?(root: FormControl, host: FormHost): void;
}

export interface FormSettings {
  theme?: string;
  locale?: string;
}

/** A labelled control of a property. Its id is its path. */
export function field(
  type: string,
  propertyPath: string,
  text: string,
  more: ControlDefinition = {},
): ControlDefinition {
  return { type, id: propertyPath, propertyPath, label: { text }, ...more };
}

/** Creates the root element on an item manager. The caller puts it on the page. */
export async function createSampleForm(
  form: SampleForm,
  { theme = DEFAULT_THEME_NAME, locale = "en" }: FormSettings = {},
) {
  const host = createFormHost(form);
  const root = document.createElement("qz5mc-form-control");
  Object.assign(root.dataset, { theme, locale, itemId: host.itemId, readOnly: "false", disabled: "false" });
  const systemConfig = { currentLocale: locale };
  const themes = ThemeManager.getThemes();
  host.connect(
    await root.initialize(host.handleRequest, host.dataSource, systemConfig, "./", themes, form.commonConfig),
  );
  root.config = {
    type: "form-container",
    rearrangeControlsForSmallScreens: true,
    controls: [{ type: "responsive-form-grid", id: "grid", numberOfColumns: 2, controls: form.controls }],
  };
  form.prepare?.(root, host);
  return { root, host };
}
