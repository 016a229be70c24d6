import { type JsonRecord, readBody, readList, readRecord, readText } from "#base/json";
import { deriveFieldId, type FormElement, removePrivateFields } from "./form-element.ts";

/** Owned by the form-builder screen. `saveForm` changes it in place. */
export interface FormBuilderState {
  readonly currentForm: JsonRecord & { readonly id: string };
  readonly formItems: readonly FormElement[];
  readonly currentOutcomes: readonly JsonRecord[];
  readonly formBuilder: { activeTab: string };
}

/** The form attached to a process step. */
interface FormFieldInfo {
  readonly id: string;
  readonly name: string;
  readonly description: string;
  readonly outcomes: readonly JsonRecord[];
  readonly fields: readonly JsonRecord[];
}

interface Options {
  readonly state: FormBuilderState;
  /** Holds the element `canvasSection`, of which the thumbnail is taken. */
  readonly root: NonElementParentNode;
  /** The URL of one form, for GET and PUT: `APP_URL.getFormModelUrl` of the page namespace. */
  getFormModelUrl(formId: string): string;
}

const startFormStep = "__startform";

/** In pixels. */
const thumbnailWidth = 300;

/** Saves the form being designed, and caches the forms attached to the steps of a process. */
export class FormBuilderService {
  readonly #options: Options;
  readonly #formsByStep = new Map<string, FormFieldInfo>();
  /** Answers may arrive out of order; only each step's latest request counts. */
  readonly #latestRequests = new Map<string, symbol>();

  constructor(options: Options) {
    this.#options = options;
  }

  /**
   * Adds `formRepresentation` and `formImageBase64` to `data` and stores it.
   * @param description if empty, the form keeps its description
   * @param errorCallback gets the answer's body, or `undefined` if there was no answer
   */
  async saveForm(
    data: JsonRecord,
    name: string,
    formKey: string,
    description?: string,
    saveCallback?: () => void,
    errorCallback?: (body: unknown) => void,
  ): Promise<void> {
    const { currentForm, formItems, currentOutcomes } = this.#options.state;
    for (const [index, field] of formItems.entries()) this._cleanFormField(field, index);
    const fields = structuredClone(removePrivateFields(formItems));
    data.formRepresentation = Object.assign(
      currentForm,
      { name, key: formKey },
      description && { description },
      {
        formDefinition: { name, key: formKey, fields, outcomes: currentOutcomes },
      },
    );
    const response = await this.#putWithThumbnail(data).catch(() => undefined);
    if (response?.ok) saveCallback?.();
    else errorCallback?.(response && (await readBody(response)));
  }

  /** Derives the field's id from its name or its position, unless `overrideId` is set. */
  _cleanFormField(field: FormElement, index: number): void {
    if (!field.overrideId) field.id = deriveFieldId(field.name, index);
  }

  /** Reloads a step's form, or removes it if there is no form id. A failed request changes nothing. */
  async updateFormsCache(
    stepId: string | undefined,
    formDefinition?: { readonly id?: string },
  ): Promise<void> {
    if (!stepId) return;
    const request = Symbol();
    this.#latestRequests.set(stepId, request);
    if (!formDefinition?.id) {
      this.#formsByStep.delete(stepId);
      return;
    }
    const response = await fetch(this.#options.getFormModelUrl(formDefinition.id)).catch(() => undefined);
    const form = response?.ok ? readForm(await readBody(response)) : undefined;
    if (form && this.#latestRequests.get(stepId) === request) this.#formsByStep.set(stepId, form);
  }

  /** The start form and the forms of the steps before `stepId`, each once, sorted by name. */
  getFormsForStep(steps: readonly { readonly id: string }[] | undefined, stepId?: string): FormFieldInfo[] {
    if (stepId === startFormStep) return [];
    const ids = stepId && steps ? steps.map(({ id }) => id) : [];
    const end = ids.indexOf(stepId ?? "");
    const forms = [startFormStep, ...(end < 0 ? ids : ids.slice(0, end))].flatMap(
      (id) => this.#formsByStep.get(id) ?? [],
    );
    return sortByName(forms.filter(({ id }, index) => forms.findIndex((form) => form.id === id) === index));
  }

  getFormOutcomesForForm(formId?: string): JsonRecord[] {
    return sortByName(this.#findForm(formId)?.outcomes ?? []);
  }

  getFormFieldsForForm(formId?: string): readonly JsonRecord[] {
    return this.#findForm(formId)?.fields ?? [];
  }

  #findForm(formId: string | undefined): FormFieldInfo | undefined {
    return [...this.#formsByStep.values()].find(({ id }) => id === formId);
  }

  /** Shows the design tab while the thumbnail is taken, and restores the tab without waiting for the answer. */
  async #putWithThumbnail(data: JsonRecord): Promise<Response> {
    const { state, root, getFormModelUrl } = this.#options;
    const { activeTab } = state.formBuilder;
    state.formBuilder.activeTab = "design";
    try {
      data.formImageBase64 = await renderThumbnail(root);
    } finally {
      state.formBuilder.activeTab = activeTab;
    }
    const headers = { "Content-Type": "application/json" };
    return fetch(getFormModelUrl(state.currentForm.id), {
      method: "PUT",
      headers,
      body: JSON.stringify(data),
    });
  }
}

/**
 * Hands the values of the forms to `callback`. A failure is only logged.
 *
 * @param getFormModelValuesUrl that of `APP_URL` in the page namespace
 */
export async function fetchFormValues(
  formIds: readonly string[],
  getFormModelValuesUrl: (query: string) => string,
  callback?: (body: unknown) => void,
): Promise<void> {
  if (formIds.length === 0) return;
  // The time keeps the answer out of caches.
  const query = new URLSearchParams([...formIds.map((id) => ["formId", id]), ["version", `${Date.now()}`]]);
  const response = await fetch(getFormModelValuesUrl(`${query}`)).catch(() => undefined);
  const body = response ? await readBody(response) : null;
  if (response?.ok) callback?.(body);
  else console.log(`Something went wrong when fetching form values:${JSON.stringify(body)}`);
}

/** A PNG data URL of the canvas section. */
async function renderThumbnail(root: NonElementParentNode): Promise<string> {
  const { toPng } = await import("html-to-image");
  // Lets the screen render the design tab first.
  await new Promise(requestAnimationFrame);
  const section = root.getElementById("canvasSection");
  if (!(section instanceof HTMLElement)) throw new Error("There is no canvas section.");
  const canvasHeight = Math.round((section.offsetHeight * thumbnailWidth) / section.offsetWidth);
  return toPng(section, { canvasWidth: thumbnailWidth, canvasHeight, pixelRatio: 1, skipFonts: true });
}

/** `undefined` for a body without a form id. Fields without an id are dropped, since nothing can refer to them. */
function readForm(body: unknown): FormFieldInfo | undefined {
  const { id, name, description, formDefinition } = readRecord(body);
  if (readText(id) === "") return undefined;
  const { outcomes, fields } = readRecord(formDefinition);
  return {
    id: readText(id),
    name: readText(name),
    description: readText(description),
    outcomes: readList(outcomes).map(readRecord),
    fields: readList(fields)
      .map(readRecord)
      .filter((field) => field.id),
  };
}

function sortByName<Item extends { readonly name?: unknown }>(items: readonly Item[]): Item[] {
  const keyOf = ({ name }: Item) => readText(name).toLowerCase();
  return items.toSorted((a, b) => keyOf(a).localeCompare(keyOf(b)));
}
