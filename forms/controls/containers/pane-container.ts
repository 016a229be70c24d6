import { html, nothing } from "lit-html";
import { classNames } from "#base/class-names";
import { readRecord } from "#base/json";
import { stripAllTags } from "#base/sanitize";
import type { ControlDefinition } from "#forms/protocol";
import { type ConfigOf, ControlElement, type ControlStyles } from "../core/index.ts";
import classic from "./frame.classic.css?inline";
import base from "./frame.css?inline";
import yelq from "./frame.yelq.css?inline";

export const paneContainerDefaults = () => ({
  title: { show: true, text: "", base64Image: "" },
  headerStyle: "",
  border: "",
  borderRadius: "",
  noBorder: false,
  /** True: as high as the content. False: as high as its place in the form, and the content scrolls. */
  autoHeight: false,
  /** With automatic height, the grid rows that show without scrolling; 0 for all. */
  rowsToDisplay: 0,
});

export type PaneContainerConfig = ConfigOf<typeof paneContainerDefaults>;

/** A framed container whose children stand in nested form controls. */
export class PaneContainer<
  Config extends PaneContainerConfig = PaneContainerConfig,
> extends ControlElement<Config> {
  static override styles: readonly ControlStyles[] = [{ base, yelq, classic }];
  static override defaults: () => object = paneContainerDefaults;

  readonly isContainer = true;
  /** While the page goes to paper, where all panes are open. */
  protected isPrinting = false;

  /** Firefox prints what a field holds only if the field has been laid out, and a style sheet for paper is too late for that. */
  override connectedCallback(): void {
    super.connectedCallback();
    for (const type of ["beforeprint", "afterprint"]) {
      const openOrClose = () => {
        this.isPrinting = type === "beforeprint";
        this.update();
        // Measuring lays the open panes out at once.
        this.getBoundingClientRect();
      };
      window.addEventListener(type, openOrClose, { signal: this.signal });
    }
  }

  /** Designs keep `rowsToDisplay` and `isCollapsed` in a record `section`. */
  override mergeConfigs(definition: ControlDefinition | Config): Config {
    return super.mergeConfigs({ ...readRecord((definition as ControlDefinition).section), ...definition });
  }

  /** A narrow form has no designed heights. */
  protected get hasAutoHeight(): boolean {
    return this.config.autoHeight || this.isNarrow;
  }

  protected get frameStyle(): string {
    return this.qz5SingletonControlsRenderHelper.getFrameStyle(this.config);
  }

  protected renderTitle(className: string): unknown {
    const { base64Image } = this.config.title;
    return html`${base64Image ? html`<img src=${base64Image} alt="" />` : nothing}<span class=${className}>${getTitle(this.config)}</span>`;
  }

  /** The children as one form. */
  protected renderForm(attributes: Record<string, string | undefined> = {}): unknown {
    const { config } = this;
    return this.renderControl({
      definition: { type: "form-container", controls: config.controls },
      key: config,
      attributes: { class: this.#paneClass(), ...attributes },
    });
  }

  /** One child, which is a form definition itself. */
  protected renderPane(
    index: number,
    className = "",
    attributes: Record<string, string | undefined> = {},
  ): unknown {
    return this.renderControl({
      definition: readRecord(this.config.controls[index]),
      key: this.config,
      tag: "qz5mc-form-control",
      bindings: { config: `config.controls[${index}]` },
      attributes: { class: this.#paneClass(className), ...attributes },
    });
  }

  #paneClass(className = ""): string {
    return classNames(className, this.hasAutoHeight ? "kzr-auto-height" : "kzr-fixed-height");
  }
}

export const getTitle = (definition: unknown): string =>
  stripAllTags(readRecord(readRecord(definition).title).text);
