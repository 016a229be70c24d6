/** The controls that edit a record with one child control for each member: the font picker and the border picker. */

import { html, nothing, type TemplateResult } from "lit-html";
import { classNames } from "#base/class-names";
import { readRecord } from "#base/json";
import { joinPath, type RuntimeCommand } from "#forms/protocol";
import { type ControlElement, InputControlElement } from "../core/index.ts";
import type { TextButton } from "../display/index.ts";
import { EntryMembers } from "./entry-members.ts";
import base from "./record-pickers.css?inline";

/** The format toggles: the member of the font record that each writes, its two values, and its string keys. */
const formats = [
  { member: "weight", on: "bold", off: "normal", letter: "fontWeightLetter" },
  { member: "style", on: "italic", off: "normal", letter: "fontStyleLetter" },
  { member: "decoration", on: "underline", off: "none", letter: "fontDecorationLetter" },
] as const;

type Format = (typeof formats)[number];

/** Whether a command says that one of the given members of the control's record has changed. */
export function rebindsMember(
  { data }: RuntimeCommand,
  control: ControlElement,
  members: readonly string[],
): boolean {
  const paths = members.map((member) => joinPath(control.config.propertyPath, member));
  return data?.type === "rebind" && paths.includes(data.propertyPath ?? "");
}

abstract class RecordPicker extends InputControlElement {
  static override styles = [{ base }];

  /** One for each child control. The line picker follows each of its flags. */
  protected abstract readonly members: readonly string[];

  /** In a repeat: what the child controls talk to in place of the item manager. */
  #entryMembers: EntryMembers | undefined;

  protected get entryMembers(): EntryMembers | undefined {
    if (this.isInRepeat) this.#entryMembers ??= new EntryMembers(this);
    return this.isInRepeat ? this.#entryMembers : undefined;
  }

  override focus(options?: FocusOptions): void {
    this.getAllControls()[0]?.focus(options);
  }

  override async getInitialData(isRebind: boolean): Promise<void> {
    await super.getInitialData(isRebind);
    await this.entryMembers?.rebind(this.members);
  }

  protected getMemberControl<Control extends ControlElement>(member: string): Control | undefined {
    return this.find<Control>(`[data-member="${member}"]`);
  }

  /** A child control that is bound to a member, or for "" to the whole record. */
  protected renderMember(type: string, member: string, text: string): unknown {
    const { config } = this;
    const propertyPath =
      config.propertyPath && member ? joinPath(config.propertyPath, member) : config.propertyPath;
    return this.renderControl({
      definition: { type, id: `${config.id}_${member || type}`, propertyPath, label: { text } },
      key: `${propertyPath} ${text}`,
      attributes: { ...this.getCellAttributes(), "data-member": member },
      properties: this.entryMembers && { qz5SingletonSendMessageHelper: this.entryMembers.bus },
    });
  }

  protected renderGroup(className: string, content: unknown): TemplateResult {
    return this.renderOuterHTML(
      html`<div class="kzr-input-container kzr-members" id="${this.id}_input" role="group" aria-label=${this.getAriaLabel() || nothing}>${content}</div>`,
      className,
    );
  }
}

export class BorderPicker extends RecordPicker {
  protected readonly members = ["onTop", "style", "color", "width.value", "borderRadius"];

  /** Outside a repeat the line picker is bound to the same property, and shows them. */
  protected override showsErrorsOf(repeatIndex: number | ""): boolean {
    return this.isInRepeat && super.showsErrorsOf(repeatIndex);
  }

  protected override render(): unknown {
    const strings = this.strings("border-picker");
    return this.renderGroup("kzr-border-picker-container", [
      this.renderMember("border-line-picker", "", strings.visibility),
      this.renderMember("select-box", "style", strings.style),
      this.renderMember("color-select", "color", strings.color),
      this.renderMember("text-box", "width.value", strings.width),
      this.renderMember("text-box", "borderRadius", strings.radius),
    ]);
  }
}

export class FontPicker extends RecordPicker {
  protected readonly members = ["family", "size", "color"];

  override async processMultiplePropertyPaths(command: RuntimeCommand): Promise<void> {
    const members = formats.map(({ member }) => member);
    if (rebindsMember(command, this, members)) await this.getInitialData(true);
  }

  protected override render(): unknown {
    const strings = this.strings("font");
    return this.renderGroup("kzr-font-container", [
      this.renderMember("select-box", "family", strings.font),
      this.renderMember("select-box", "size", strings.size),
      this.renderMember("color-select", "color", strings.color),
      html`<div class="kzr-label-column" role="group" aria-labelledby="${this.id}_format">
        <div class="kzr-label-container"><span class="kzr-label" id="${this.id}_format">${strings.format}</span></div>
        <div class="kzr-font-formats">${formats.map((format) => this.#renderToggle(format))}</div>
      </div>`,
    ]);
  }

  /** A text button knows nothing of being on, and would be named by its letter. */
  protected override updated(): void {
    for (const format of formats) {
      const button = this.getMemberControl<TextButton>(format.member)?.textButton;
      button?.setAttribute("aria-pressed", String(this.#isOn(format)));
      button?.setAttribute("aria-label", this.strings("font")[format.on]);
    }
  }

  #isOn({ member, on }: Format): boolean {
    return readRecord(this.value)[member] === on;
  }

  #renderToggle(format: Format): unknown {
    const strings = this.strings("font");
    const { member } = format;
    const [text, tooltip] = [strings[format.letter], strings[format.on]];
    return this.renderControl({
      definition: {
        type: "button",
        id: `${this.id}_${member}`,
        class: "kzr-button-secondary",
        label: { text },
        tooltip,
      },
      key: tooltip,
      attributes: {
        class: classNames("kzr-font-format-button", this.#isOn(format) && "kzr-button-selected"),
        "data-member": member,
      },
      properties: { buttonClickEventHandler: () => this.#toggle(format) },
    });
  }

  async #toggle(format: Format): Promise<void> {
    if (!this.config.propertyPath) return;
    const propertyPath = joinPath(this.config.propertyPath, format.member);
    const value = this.#isOn(format) ? format.off : format.on;
    if (this.entryMembers) await this.entryMembers.change(propertyPath, value);
    else await this.sendMessage({ event: "change", propertyPath, value });
  }
}
