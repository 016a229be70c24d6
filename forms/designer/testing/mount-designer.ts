import { onTestFinished } from "vitest";
import { createFormsValidator, type FormDefinition } from "#forms/definition";
import type { HostMembers, PartialConfiguration } from "../define.ts";
import "../define.ts";
import { buildForm } from "./forms.ts";

/** Waits until the changes under way have been rendered and reported. */
export async function settle(): Promise<void> {
  for (let turn = 0; turn < 2; turn++) await new Promise((resolve) => setTimeout(resolve));
}

interface Settings extends HostMembers {
  configuration?: PartialConfiguration;
  theme?: string;
}

/** Shows a form in a designer of 1200 by 700 pixels until the test ends, as a host would. */
export async function mountDesigner(form = buildForm(), settings: Settings = {}) {
  const { configuration, theme = "YELQLight", ...members } = settings;
  const designer = document.createElement("kzrd-designer");
  designer.dataset.theme = theme;
  designer.style.cssText = "width: 1200px; height: 700px";
  designer.externalValidator = (_id, schema, _locale, model, additionalSchemas) =>
    createFormsValidator(schema, additionalSchemas).validate(model.data ?? {}, { metadata: model.metadata });
  Object.assign(designer, members);
  /** The records of all "kzrd-form-data-changed" events so far. */
  const changes: FormDefinition[] = [];
  designer.addEventListener("kzrd-set-configuration", () => designer.setConfiguration(configuration));
  designer.addEventListener("kzrd-form-data-changed", ({ detail }) => changes.push(detail.designDef));
  document.body.append(designer);
  onTestFinished(() => {
    designer.remove();
    designer.context.personalization.remove();
  });
  await designer.loadExistingForm(form);
  await settle();
  return { designer, context: designer.context, changes };
}

/** All matches below `root`, through shadow roots. */
export function findAllDeep<Found extends Element = HTMLElement>(root: Element, selector: string): Found[] {
  return [...(root.shadowRoot?.children ?? []), ...root.children].flatMap((child) => [
    ...(child.matches(selector) ? [child as Found] : []),
    ...findAllDeep<Found>(child, selector),
  ]);
}

/** The first match below `root`, through shadow roots, which a test needs to exist. */
export function findDeep<Found extends Element = HTMLElement>(root: Element, selector: string): Found {
  const [element] = findAllDeep<Found>(root, selector);
  if (!element) throw new Error(`${root.localName} has no ${selector}`);
  return element;
}
