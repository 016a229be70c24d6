/** Form records and services for tests. They need no page. */

import { loadFormDefinitionIntoItemManager } from "../element/load-form.ts";
import { buildForm } from "../sample/build-form.ts";
import type { DesignerContext } from "../services/index.ts";
import { createDesignerContext } from "../services/index.ts";

export * from "../sample/build-form.ts";

/** The services of a designer without an element, with `form` loaded. */
export function createTestContext(form = buildForm()): DesignerContext {
  const context = createDesignerContext();
  loadFormDefinitionIntoItemManager(context, form);
  return context;
}
