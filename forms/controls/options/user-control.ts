import { html, nothing } from "lit-html";
import { readText } from "#base/json";
import { stripAllTags } from "#base/sanitize";
import type { Option } from "#forms/protocol";
import type { ConfigOf } from "../core/index.ts";
import type { DropdownMarkup } from "./option-dropdown.ts";
import { matchOptions, optionDefaults } from "./option-source.ts";
import { TypeAhead } from "./type-ahead.ts";
import classic from "./user-control.classic.css?inline";
import base from "./user-control.css?inline";
import yelq from "./user-control.yelq.css?inline";

const userDefaults = () => ({ ...optionDefaults(), showUsers: true, showGroups: true });

const bgColors = [
  ...["#111b58", "#2e3d98", "#4f3690", "#e00051", "#08a61a"],
  ...["#006353", "#007599", "#0084ce", "#a0006b", "#ba004C"],
];

const details = ["name", "email", "title", "department", "office"];

/** One user or group, searched as the user types. The value is the entry's `id`. */
export class UserControl extends TypeAhead<ConfigOf<typeof userDefaults>> {
  static override styles = [...TypeAhead.styles, { base, yelq, classic }];
  static override defaults: () => object = userDefaults;

  readonly bgColors = bgColors;
  /** What the source lists without a search. */
  #listed: Option[] = [];

  protected override readonly markup: DropdownMarkup = {
    stringGroup: "user-control",
    inputClass: "kzr-input kzr-user-control-input",
    wrapperClass: "kzr-input-container",
    rowClass: "kzr-user-select-option",
    ignoresAutoComplete: true,
  };

  get showUsers(): boolean {
    return this.config.showUsers !== false;
  }

  get showGroups(): boolean {
    return this.config.showGroups !== false;
  }

  protected override get isSearchable(): boolean {
    return true;
  }

  protected override get clearsOnOpening(): boolean {
    return true;
  }

  /** A source of users and groups marks the groups with `isGroup` or the `type` "group". */
  isGroup(entry: Option): boolean {
    return this.dataType === "group" || entry.isGroup === true || entry.type === "group";
  }

  override getOptionText(entry: Option): string {
    return stripAllTags(entry.name || entry.email);
  }

  protected override getOptionValue(entry: Option): unknown {
    return entry.id;
  }

  protected override getSearchTexts({ name, email }: Option): string[] {
    return [name, email].map(readText);
  }

  /** A service may look only at the start of a name. What it lists anyway is found by any word. */
  protected override getOptionsComplete(options: Option[]): void {
    const { searchText } = this.source;
    if (searchText === "") this.#listed = options;
    const found = new Set(options.map(({ id }) => id));
    const others = this.#listed.filter(({ id }) => !found.has(id));
    const matching = matchOptions(this, others, searchText, (entry) => this.getSearchTexts(entry));
    super.getOptionsComplete([...options, ...matching]);
  }

  protected override inputKeyDown(event: KeyboardEvent): boolean {
    const isDeletion = event.key === "Backspace" || event.key === "Delete";
    if (!isDeletion || this.draft || !this.hasValue) return super.inputKeyDown(event);
    void this.commit("");
    this.textTyped("");
    return true;
  }

  protected override renderOptions(entry: Option): unknown {
    const name = this.getOptionText(entry);
    const icon = this.isGroup(entry)
      ? html`<div class="kzr-group-icon"></div>`
      : html`<div class="kzr-user-icon" aria-hidden="true" .style="background-color: ${getColorByName(`${name}${entry.email ?? ""}`)}"><span class="kzr-user-initials">${getInitials(name)}</span></div>`;
    const lines = details.map(
      (key) => html`<label class="kzr-user-${key}">${stripAllTags(entry[key])}</label>`,
    );
    return html`${icon}<div class="kzr-user-info">${lines}</div>`;
  }

  protected override renderHint(): unknown {
    if (this.options.length > 0) return nothing;
    return html`<div class="kzr-no-results" role="option" aria-disabled="true">${this.strings("user-control").noResultsFound}</div>`;
  }
}

/** The first letters of the first and the last word of a name, or of an address before its "@". */
function getInitials(name: string): string {
  const initials = name.replace(/@.*/, "").match(/(?<![\p{L}\p{M}\p{N}'’])[\p{L}\p{N}]/gu) ?? [];
  return [initials[0], initials.slice(1).at(-1)].join("").toUpperCase();
}

function getColorByName(name: string): string | undefined {
  const sum = [...name].reduce((total, letter) => total + letter.charCodeAt(0), 0);
  return bgColors[sum % bgColors.length];
}
