import { isRecord } from "#base/json";
import { asciiLetters } from "#base/names";
import { stripAllTags } from "#base/sanitize";
import type { Option } from "#forms/protocol";
import { type ConfigOf, type ControlElement, inputDefaults } from "../core/index.ts";

/** `options` serves a control without a property. */
export const optionDefaults = () => ({ ...inputDefaults(), autoComplete: "", options: [] as Option[] });

export type OptionConfig = ConfigOf<typeof optionDefaults>;

/** Milliseconds without typing after which a search is sent. */
const searchDelay = 500;

/** By message bus, then by item and property: the chosen options, by value. */
const chosenOptions = new WeakMap<object, Map<string, Map<unknown, Option>>>();

/** Fetches the options of one control. Only the answer to the latest request is delivered. */
export class OptionSource {
  isDictionary = false;
  /** True from the start of a load or search until its answer. */
  isPending = false;
  /** What the delivered options were searched for; empty if they are the source's own list. */
  searchText = "";

  #latestRequest = 0;
  /** The control's message for a request that has failed. */
  #failure: string | undefined;
  #searchTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly control: ControlElement<OptionConfig>,
    private readonly deliver: (options: Option[]) => void,
  ) {}

  /**
   * The options that have been chosen for the property, by value, since a later answer may not list them. All its
   * controls share them: a value moves to another control with its repeat entry, or when its grid row is selected.
   */
  get chosen(): Map<unknown, Option> {
    const { control } = this;
    const { propertyPath } = control.config;
    const owner = (propertyPath && control.qz5SingletonSendMessageHelper) || control;
    const key = `${control.itemId} ${propertyPath}`;
    const byProperty = chosenOptions.get(owner) ?? new Map<string, Map<unknown, Option>>();
    const chosen = byProperty.get(key) ?? new Map<unknown, Option>();
    chosenOptions.set(owner, byProperty.set(key, chosen));
    return chosen;
  }

  /** A failure leaves the control with the options that it has. */
  async getOptionsForDropdown(isRebind = false, searchText?: string): Promise<void> {
    const { control } = this;
    const { config, errorMessage } = control;
    this.cancelSearch();
    const request = ++this.#latestRequest;
    this.isPending = true;
    const answer = config.propertyPath
      ? await control.getOptions(isRebind, searchText)
      : { options: config.options.filter(isRecord).map(withPlainText) };
    if (request !== this.#latestRequest) return;
    this.isPending = this.#searchTimer !== undefined;
    if (!answer) {
      if (control.errorMessage !== errorMessage) this.#failure = control.errorMessage;
      return;
    }
    if (control.errorMessage === this.#failure) control.hideError();
    this.#failure = undefined;
    this.isDictionary = answer.isDictionary === true;
    this.searchText = searchText ?? "";
    this.deliver(answer.options);
  }

  /** Loads the options for a text once the typing pauses. */
  search(text: string): void {
    this.cancelSearch();
    this.isPending = true;
    this.#searchTimer = setTimeout(() => void this.getOptionsForDropdown(false, text), searchDelay);
  }

  cancelSearch(): void {
    clearTimeout(this.#searchTimer);
    this.#searchTimer = undefined;
    this.isPending = false;
  }
}

const withPlainText = (option: Option): Option => ({ ...option, text: stripAllTags(option.text) });

/**
 * The options in which a word starts with the text, whatever its case; failing those, the ones that contain it. One
 * whose whole text was typed comes first. Who types without accents, as many do in capitals, finds them all the same.
 */
export function matchOptions(
  control: Pick<ControlElement, "toLowerCase">,
  options: Option[],
  text: string,
  getTexts: (option: Option) => string[],
): Option[] {
  const matches = findOptions(control, options, text, getTexts);
  return matches.length > 0 ? matches : findOptions({ toLowerCase: asciiLetters }, options, text, getTexts);
}

function findOptions(
  control: Pick<ControlElement, "toLowerCase">,
  options: Option[],
  text: string,
  getTexts: (option: Option) => string[],
): Option[] {
  const wanted = control.toLowerCase(text.trim());
  if (wanted === "") return options;
  const containing: Option[] = [];
  const starting: Option[] = [];
  const whole: Option[] = [];
  for (const option of options) {
    const texts = getTexts(option);
    const candidate = control.toLowerCase(texts.join(" "));
    if (!candidate.includes(wanted)) continue;
    containing.push(option);
    if (isWholeText(control, texts, text)) whole.push(option);
    else if (candidate.startsWith(wanted) || candidate.includes(` ${wanted}`)) starting.push(option);
  }
  const typed = whole.findIndex((option) => getTexts(option).includes(text.trim()));
  if (typed > 0) whole.unshift(...whole.splice(typed, 1));
  return whole.length + starting.length > 0 ? [...whole, ...starting] : containing;
}

export function isWholeText(
  control: Pick<ControlElement, "toLowerCase">,
  texts: string[],
  typed: string,
): boolean {
  const wanted = control.toLowerCase(typed.trim());
  return texts.some((text) => control.toLowerCase(text) === wanted);
}
