/*
 * Builds the form fields for a chart's settings and keeps one settings object in step with them.
 * Each field writes its value straight into that object; the event then bubbles up to the field's
 * group, where onChange is called, so the callback can read the new value through getSettings.
 * Loading other settings rebuilds the fields, since each one is bound to the object it was made
 * for.
 */
import {
  createDivElement,
  createInputElement,
  createSelectElement,
  createSpanElement,
  createTaggedElement,
} from "#richtext/ui";
import type { ChartMode, ChartOrientation } from "./chart-model.ts";
import type { Translator } from "./renderers/chart-renderer.ts";
import { type ChartSettings, defaultSettings } from "./stored-chart.ts";

/** The fields for a chart's titles, size and display. */
export class ChartSettingsForm {
  readonly metaFields = createDivElement("meta-fields");
  readonly dimensions = createDivElement("dimensions-selector");
  readonly displaySettings = createDivElement("display-settings");
  #settings = defaultSettings();

  constructor(
    private readonly editor: Translator,
    onChange: () => void,
  ) {
    // The fields' own listeners have stored the value by then.
    this.metaFields.addEventListener("input", onChange);
    // Titles report each keystroke through input, while these fields report once a value is
    // committed. The listeners sit on the groups, so they outlast the fields that setSettings
    // replaces.
    for (const group of [this.dimensions, this.displaySettings]) group.addEventListener("change", onChange);
    this.setSettings(this.#settings);
  }

  /**
   * Returns the live object and not a copy, so later edits show up in it.
   */
  getSettings(): ChartSettings {
    return this.#settings;
  }

  /** The fields write into the given object. */
  setSettings(settings: ChartSettings): void {
    const { editor } = this;
    // Nothing here calls onChange, so a caller that loads settings has to redraw the chart itself.
    this.#settings = settings;
    this.metaFields.replaceChildren(
      titleField(editor.t("Chart Title"), editor.t("Enter chart title..."), settings),
      titleField(editor.t("X Axis Label"), editor.t("Enter X axis label..."), settings.xAxis),
      titleField(editor.t("Y Axis Label"), editor.t("Enter Y axis label..."), settings.yAxis),
    );
    this.dimensions.replaceChildren(
      sizeField(editor.t("Width"), settings, "width", { min: 200, max: 1200 }),
      sizeField(editor.t("Height"), settings, "height", { min: 150, max: 800 }),
    );
    // The keys are the stored values and only the labels are translated. Their order is the order
    // of the choices.
    const modes = {
      default: editor.t("Default"),
      stacked: editor.t("Stacked"),
      grouped: editor.t("Grouped"),
    };
    const mode = choiceField<ChartMode>("mode-select", modes, settings.mode, (chosen) => {
      settings.mode = chosen;
    });
    const orientations = { vertical: editor.t("Vertical"), horizontal: editor.t("Horizontal") };
    const orientation = choiceField<ChartOrientation>(
      "orientation-select",
      orientations,
      settings.orientation,
      (chosen) => {
        settings.orientation = chosen;
      },
    );
    this.displaySettings.replaceChildren(
      createSpanElement("chart-heading", editor.t("Display Settings")),
      switchField(editor.t("Show Legend"), settings.legend),
      switchField(editor.t("Show Grid"), settings.grid),
      labelled(editor.t("Bar/Area Mode"), mode),
      labelled(editor.t("Orientation"), orientation),
    );
  }
}

/**
 * With the control inside the label, a click on the text reaches it without an id.
 */
function labelled(text: string, control: HTMLElement): HTMLElement {
  const label = createTaggedElement("label", "chart-field");
  label.append(createSpanElement("", text), control);
  return label;
}

/**
 * The owner is the settings object or one of its axes, as each has a title.
 */
function titleField(label: string, placeholder: string, owner: { title: string }): HTMLElement {
  const input = createInputElement("text", placeholder, owner.title, (title) => {
    owner.title = title;
  });
  return labelled(label, Object.assign(input, { className: "meta-input" }));
}

/** A typed size is brought into the range; an empty field goes back to the last size. */
function sizeField(
  label: string,
  settings: ChartSettings,
  side: "width" | "height",
  { min, max }: { min: number; max: number },
): HTMLElement {
  const input = createInputElement("number", "", String(settings[side]));
  // On input instead of change, the 6 of a typed 640 would at once become the minimum.
  input.addEventListener("change", () => {
    const typed = Number.parseInt(input.value, 10);
    // For the width, 5000 becomes 1200 and 50 becomes 200.
    if (!Number.isNaN(typed)) settings[side] = Math.min(Math.max(typed, min), max);
    // Writing the stored number back replaces an entry that was corrected or rejected.
    input.value = String(settings[side]);
  });
  // The step guides the arrows only: a typed 333 is stored as it is.
  return labelled(label, Object.assign(input, { className: "dimension-input", min, max, step: 50 }));
}

/**
 * The owner is the legend or grid object inside the settings, changed in place.
 */
function switchField(label: string, owner: { show: boolean }): HTMLElement {
  const box = createTaggedElement("input", "setting-checkbox");
  box.addEventListener("change", () => {
    owner.show = box.checked;
  });
  return labelled(label, Object.assign(box, { type: "checkbox", checked: owner.show }));
}

function choiceField<Value extends string>(
  className: string,
  labels: Record<Value, string>,
  chosen: Value,
  onChange: (value: Value) => void,
): HTMLElement {
  // Object.entries loses the type of the keys, hence the cast below. It holds because each
  // option's value is a key of labels.
  const options = Object.entries<string>(labels).map(([value, label]) => ({ value, label }));
  return Object.assign(
    createSelectElement(options, chosen, (value) => onChange(value as Value)),
    { className },
  );
}
