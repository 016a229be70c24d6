import { DesignerResizer } from "./canvas/index.ts";
import { defineDesignTimeControls } from "./controls/index.ts";
import { type DesignerEvents, FormsDesigner } from "./element/forms-designer.ts";
import { ControlPalette } from "./palette/index.ts";
import { PreviewWindow } from "./preview/index.ts";
import { PropertiesWindow } from "./properties/index.ts";
import { Toolbar } from "./toolbar/index.ts";

export {
  type Choice,
  type ConfigurationChange,
  createDesignerContext,
  type DesignerConfiguration,
  type DesignerContext,
  type HostMembers,
  type Locales,
  type PartialConfiguration,
} from "./services/index.ts";
export { type DesignerEvents, FormsDesigner };

/** Registers the form controls, and each of the designer's tags that is still free. */
export function defineFormsDesigner(): void {
  defineDesignTimeControls();
  const elements = {
    "kzrd-designer-toolbox": Toolbar,
    "kzrd-properties-window": PropertiesWindow,
    "kzrd-designer-resizer": DesignerResizer,
    "kzrd-designer-control-toolbox": ControlPalette,
    "kzrd-preview-window": PreviewWindow,
    // Last, since a designer that is in the page already starts at once.
    "kzrd-designer": FormsDesigner,
  };
  for (const [tag, element] of Object.entries(elements))
    if (!customElements.get(tag)) customElements.define(tag, element);
}
export { getConfigurationSchemas } from "./schema/index.ts";
