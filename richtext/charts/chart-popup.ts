/*
 * Runs a dialog in which the user picks a chart type, enters data and settings and watches a
 * preview. The type decides which data editor is shown, and input there or in the settings form
 * schedules a redraw of the preview. Insert stores type, data and settings in a container and
 * draws the picture into it. Whether show or edit was called last decides if that container is a
 * new one or the chart being edited.
 */
import type { HtmlEditor } from "#richtext/core";
import {
  actAsButton,
  createButtonElement,
  createDivElement,
  createSelectElement,
  createSpanElement,
  EditorPopup,
} from "#richtext/ui";
import { ChartFactory } from "./chart-factory.ts";
import { type ChartData, type ChartOptions, type ChartType, toSeries } from "./chart-model.ts";
import { ChartTemplateTable, ChartTypeTable, chartTypeKeys } from "./chart-tables.ts";
import { type ChartDataEditor, ChartPointEditor, ChartSeriesEditor } from "./data-editors.ts";
import { ChartSettingsForm } from "./settings-form.ts";
import { exportPicture, readChart, writeChart } from "./stored-chart.ts";

const previewSize = { width: 350, height: 250 };
/** Milliseconds without input before the preview is drawn. */
const previewDelay = 100;

/** The dialog that makes and edits charts. Between openings it keeps what the user left in it. */
export class ChartPopup {
  readonly #renderer: ChartFactory;
  readonly #form: ChartSettingsForm;
  readonly #popup: EditorPopup;
  readonly #typeOptions = createDivElement("grid");
  readonly #editorContainer = createDivElement("data-editor-container");
  readonly #preview = createDivElement("preview-container", "Chart preview will appear here");
  #selectedType: ChartType = "bar";
  #currentEditor: ChartDataEditor | undefined;
  /** As last loaded or edited, with what the present type can't show. Unset while the samples are untouched. */
  #data: ChartData | undefined;
  /**
   * While this is unset, Insert makes a new chart.
   */
  #editingChart: HTMLElement | undefined;
  #onInsert: ((chart: HTMLElement) => void) | undefined;
  #previewTimeout: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly editor: HtmlEditor) {
    this.#renderer = new ChartFactory(editor);
    this.#form = new ChartSettingsForm(editor, () => this.schedulePreviewUpdate());
    const contents = {
      "chart-type-selector": this.#createTypeSelector(),
      "meta-fields": this.#form.metaFields,
      "chart-dimensions": this.#form.dimensions,
      "display-settings": this.#form.displaySettings,
      "template-selector": this.#createTemplateSelector(),
      "data-editor-container": this.#editorContainer,
      "preview-container": this.#preview,
      "export-btn": createButtonElement(editor.t("Export PNG"), () => this.exportPreviewAsPNG(), "secondary"),
    };
    this.#popup = new EditorPopup(editor, {
      title: editor.t("Insert"),
      className: "chart-menu",
      items: Object.entries(contents).map(([id, content]) => ({ type: "custom", id, content })),
      buttons: [
        { label: editor.t("Cancel"), variant: "secondary", onClick: () => this.#popup.hide() },
        { label: editor.t("Insert"), variant: "primary", onClick: () => this.handleSubmit() },
      ],
    });
    // Comes after the popup is made, because updateEditor asks it whether it is open.
    this.updateEditor("bar");
  }

  /** @param onInsert Places the new chart's container in the document. */
  show(onInsert: (chart: HTMLElement) => void): void {
    // Otherwise Insert would overwrite the chart that was edited last.
    this.#editingChart = undefined;
    this.#onInsert = onInsert;
    this.#open();
  }

  /** Does nothing for a chart that has lost its data. */
  edit(container: HTMLElement): void {
    const chart = readChart(container);
    if (!chart) return;
    this.#editingChart = container;
    // The form and the data editor are filled before the popup opens, since the first preview is
    // drawn from both.
    this.#form.setSettings(chart.settings);
    this.updateEditor(chart.type, chart.data);
    this.#open();
  }

  handleSubmit(): void {
    const data = this.#currentEditor?.getData() ?? [];
    // Without data the dialog stays open and nothing is written.
    if (data.length === 0) return;
    const settings = this.#form.getSettings();
    const container = this.#editingChart ?? createDivElement("chart-container");
    this.#popup.hide();
    writeChart(container, { type: this.#selectedType, data, settings });
    this.redrawChart(container, this.#selectedType, data, settings);
    // A new chart is handed over complete, with its data and picture. An edited one is already in
    // its place.
    if (!this.#editingChart) this.#onInsert?.(container);
  }

  /**
   * Replaces all that the container holds, such as the old picture or the text that the preview
   * starts with.
   */
  redrawChart(container: HTMLElement, type: ChartType, data: ChartData, options: ChartOptions): void {
    container.replaceChildren(this.#renderer.createChart(type, data, options));
  }

  /** Selects the type and shows its data editor, with the given data, else the present data, else samples. */
  updateEditor(type: ChartType, data = this.#data): void {
    this.#data = data;
    this.#selectedType = type;
    // Toggling returns whether the class is now set, so the visible choice and the pressed state
    // for assistive technology stay the same.
    for (const option of this.#typeOptions.children) {
      option.ariaPressed = String(
        option.classList.toggle("selected", option.getAttribute("data-type") === type),
      );
    }
    // The two editors take different forms of data, so each change of type builds a new one.
    const DataEditor = ChartTypeTable[type].supportsMultipleSeries ? ChartSeriesEditor : ChartPointEditor;
    this.#currentEditor?.destroy();
    // The data is read back when the user edits, not when the type changes. A line chart that is
    // shown as a pie and then as an area therefore still has its series.
    this.#currentEditor = new DataEditor(this.editor, () => {
      this.#data = this.#currentEditor?.getData();
      this.schedulePreviewUpdate();
    });
    if (data) this.#currentEditor.setData(data);
    this.#editorContainer.append(this.#currentEditor.getElement());
    // A closed popup needs no redraw here, because opening it draws the preview.
    if (this.#popup.isOpen()) this.schedulePreviewUpdate();
  }

  schedulePreviewUpdate(): void {
    // Each call starts the wait again: input at 0, 60 and 120 ms leads to one redraw, at about 220
    // ms.
    clearTimeout(this.#previewTimeout);
    this.#previewTimeout = setTimeout(() => this.updatePreview(), previewDelay);
  }

  updatePreview(): void {
    // Named here in the user's language, since the factory would fall back to the untranslated
    // default name.
    const series = toSeries(this.#currentEditor?.getData() ?? [], this.editor.t("Series 1"));
    // The preview size is spread last and so wins over the width and height in the settings. A
    // chart of 800 by 400 is previewed at 350 by 250.
    this.redrawChart(this.#preview, this.#selectedType, series, {
      ...this.#form.getSettings(),
      ...previewSize,
    });
  }

  exportPreviewAsPNG(): void {
    exportPicture(this.#preview);
  }

  destroy(): void {
    // A redraw that is still waiting would otherwise run after the popup is gone.
    clearTimeout(this.#previewTimeout);
    this.#popup.destroy();
  }

  #open(): void {
    // Draws without the delay, so the dialog doesn't open with the preview of an earlier chart.
    this.updatePreview();
    this.#popup.show();
  }

  #createTypeSelector(): HTMLElement {
    for (const type of chartTypeKeys) {
      const { icon, name } = ChartTypeTable[type];
      const option = createDivElement("chart-type-option");
      // The icon goes in before the label, because setting innerHTML would remove a label that is
      // already there. The type set here is what updateEditor compares to mark the selected
      // option.
      Object.assign(option, { innerHTML: icon }).dataset.type = type;
      option.append(createSpanElement("", this.editor.t(name)));
      actAsButton(option, () => this.updateEditor(type));
      this.#typeOptions.append(option);
    }
    const selector = createDivElement("chart-type-selector");
    selector.append(createSpanElement("chart-heading", this.editor.t("Chart Type")), this.#typeOptions);
    return selector;
  }

  #createTemplateSelector(): HTMLElement {
    const title = this.editor.t("Templates");
    const options = [
      { value: "", label: this.editor.t("Select template...") },
      ...ChartTemplateTable.map(({ key, name }) => ({ value: key, label: name })),
    ];
    const select = createSelectElement(options, "", (chosen) => {
      // The entry "Select template..." matches no template, so choosing it leaves the data alone.
      // A real template replaces what was entered.
      const template = ChartTemplateTable.find(({ key }) => key === chosen);
      if (template) this.updateEditor(template.type, template.data);
    });
    Object.assign(select, { className: "template-select", ariaLabel: title });
    const selector = createDivElement("template-selector");
    selector.append(createSpanElement("chart-heading", title), select);
    return selector;
  }
}
