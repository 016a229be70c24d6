import { newId } from "#base/id";
import { isRecord } from "#base/json";

export interface TemplateFields {
  name: string;
  /** HTML as typed, not sanitized. */
  content: string;
}

export interface Template extends TemplateFields {
  id: string;
  /** Both times are milliseconds since 1970. */
  createdAt: number;
  updatedAt: number;
}

/**
 * The templates in local storage, which all editors of a site share, so nothing is cached. While the stored value
 * can't be read, every operation throws and leaves it as it is.
 */
export class TemplateManager {
  readonly storageKey = "html-editor-templates";

  /** In the order of creation. */
  getTemplates(): Template[] {
    const stored: unknown = JSON.parse(localStorage.getItem(this.storageKey) ?? "[]");
    if (Array.isArray(stored) && stored.every(isTemplate)) return stored;
    throw new Error("The stored templates can't be read");
  }

  saveTemplate({ name, content }: TemplateFields): Template {
    const now = Date.now();
    const template = { id: newId(), name, content, createdAt: now, updatedAt: now };
    this.#write([...this.getTemplates(), template]);
    return template;
  }

  updateTemplate(id: string, changes: Partial<TemplateFields>): Template {
    const templates = this.getTemplates();
    const template = templates.find((other) => other.id === id);
    if (!template) throw new Error("Template not found");
    Object.assign(template, changes, { updatedAt: Date.now() });
    this.#write(templates);
    return template;
  }

  deleteTemplate(id: string): void {
    this.#write(this.getTemplates().filter((template) => template.id !== id));
  }

  #write(templates: Template[]): void {
    localStorage.setItem(this.storageKey, JSON.stringify(templates));
  }
}

function isTemplate(value: unknown): value is Template {
  return (
    isRecord(value) &&
    [value.id, value.name, value.content].every((text) => typeof text === "string") &&
    [value.createdAt, value.updatedAt].every((time) => typeof time === "number")
  );
}
