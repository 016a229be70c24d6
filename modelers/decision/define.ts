import { DecisionModelerElement, WEB_COMPONENT_NAME } from "./element.ts";

if (!customElements.get(WEB_COMPONENT_NAME))
  customElements.define(WEB_COMPONENT_NAME, DecisionModelerElement);
