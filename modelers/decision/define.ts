/*
 * Importing this module registers the custom elements behind the decision modeler and passes on
 * its public types.
 */
import { DecisionModelerElement, WEB_COMPONENT_NAME } from "./element.ts";
import { ExpressionPopupElement } from "./expression-popup/element.ts";
import { HtMenu, menuHostTag } from "./menus/menu-host.ts";

export type {
  DecisionChange,
  DecisionModelerConfig,
  DecisionModelerElement,
  DecisionTableJson,
  NamespaceEntry,
  NamespaceProvider,
} from "./index.ts";

/** The modeler comes last, because it uses the others. */
const elements = {
  [menuHostTag]: HtMenu,
  "expression-popup": ExpressionPopupElement,
  [WEB_COMPONENT_NAME]: DecisionModelerElement,
};

// This has to run before the loop, which defines the tag itself.
if (customElements.get("expression-popup"))
  console.error("Starting the platform failed: the decision modeler is already loaded.");

// Tags already defined are skipped, as defining one twice throws.
for (const [tag, element] of Object.entries(elements))
  if (!customElements.get(tag)) customElements.define(tag, element);
