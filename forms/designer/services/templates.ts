/** Saved groups of controls, which the palette offers. */

import { readList } from "#base/json";
import { withStorage } from "#base/storage";
import {
  type ControlModel,
  type DesignLocalizations,
  deepCopy,
  FormsCommon,
  getMember,
  getNestedProperty,
  isNonEmptyString,
  isValidObject,
  parseJsonFromString,
} from "#forms/definition";
import type { PropertySnapshot } from "../schema/index.ts";

export interface Template {
  name: string;
  description: string;
  rootElementType: string;
  rootElementId: string;
  /** The top-level controls have an empty parent id. */
  models: ControlModel[];
  /** The controls' texts, by locale and control id. */
  texts?: DesignLocalizations;
  /** Options, constraints and all else that belongs to the controls' properties, by control id. */
  properties?: Record<string, PropertySnapshot>;
}

const storageKey = "KZRDDesignerTemplates";

/** The user's templates, in the page's storage. They outlast a reset of the personalization. Raises "change". */
export class Templates extends EventTarget {
  loadTemplates(): Template[] {
    const stored = readList(parseJsonFromString(withStorage((storage) => storage.getItem(storageKey))));
    return stored.filter(
      (template): template is Template =>
        isNonEmptyString(getMember(template, "name")) &&
        readModels(getMember(template, "models")) !== undefined,
    );
  }

  /** Replaces the template of the same name. Throws when the storage is full or closed. */
  saveTemplate(template: Template): void {
    this.#store([...this.#loadOthers(template.name), template]);
  }

  deleteTemplate(name: string): void {
    this.#store(this.#loadOthers(name));
  }

  #loadOthers(name: string): Template[] {
    return this.loadTemplates().filter((template) => template.name !== name);
  }

  #store(templates: Template[]): void {
    localStorage.setItem(storageKey, JSON.stringify(templates));
    this.dispatchEvent(new Event("change"));
  }
}

/** A template of copies of the models. The first is its root. */
export function createTemplate(
  name: string,
  description: string,
  controls: readonly ControlModel[],
): Template {
  const models = deepCopy([...controls]);
  const ids = new Set(models.map(({ id }) => id));
  for (const { runtime } of models.map(({ data }) => data))
    if (!ids.has(runtime.parentId)) runtime.parentId = "";
  const root = models.find(({ data }) => data.runtime.parentId === "")?.data;
  return {
    name,
    description,
    rootElementType: root?.runtime.type ?? "",
    rootElementId: root?.id ?? "",
    models,
  };
}

/** The controls in the JSON text of a design or an exported form, without the canvas and the form's own container and grid. */
export function readDesignControls(text: string): ControlModel[] | undefined {
  const json = parseJsonFromString(text);
  const paths = ["", "design.", "content.design.", "data.content.design."].map((path) => `${path}controls`);
  const [list] = [...paths, "models"].flatMap((path) => {
    const models = readModels(getNestedProperty(json, path));
    return models ? [models] : [];
  });
  const frame = new Set<string>();
  for (const type of ["canvas", "form-container", "responsive-form-grid"]) {
    const isNext = ({ data: { runtime } }: ControlModel) =>
      runtime.type === type && (type === "canvas" || frame.has(runtime.parentId));
    const id = list?.find(isNext)?.id;
    if (id) frame.add(id);
  }
  const controls = list?.filter(({ id }) => !frame.has(id));
  return controls?.length ? controls : undefined;
}

function readModels(value: unknown): ControlModel[] | undefined {
  const controls = readList(value).map((model) => getMember(model, "data"));
  const isControl = (control: unknown): control is ControlModel["data"] =>
    ["id", "runtime.type"].every((path) => isNonEmptyString(getNestedProperty(control, path))) &&
    ["designer", "runtime.width", "runtime.height"].every((path) =>
      isValidObject(getNestedProperty(control, path)),
    );
  return controls.length > 0 && controls.every(isControl) ? controls.map(FormsCommon.toModel) : undefined;
}
