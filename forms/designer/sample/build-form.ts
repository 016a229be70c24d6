/** Builds a form record from a short list of controls, for the sample page and for tests. */
import {
  type DesignControl,
  type FormContent,
  type FormDefinition,
  FormsCommon,
  mergeObjects,
} from "#forms/definition";
import { createDesignerContext } from "../services/index.ts";

export interface ControlSpec {
  id: string;
  /** "text-box" unless given. */
  type?: string;
  /** "grid", the form's own, unless given. */
  parentId?: string;
  /** Row and column from 1, then the spans. Without it a child of the form's grid gets the next row. */
  cell?: [row: number, column: number, columnSpan?: number, rowSpan?: number];
  /** Merged over the defaults of the type. */
  runtime?: Record<string, unknown>;
  designer?: Record<string, unknown>;
}

export const modelSchemaId = "https://schemas.example/claim";

/** A form whose design is "canvas" › "form" › "grid" (four columns) › `controls`. */
export function buildForm(
  controls: ControlSpec[] = [],
  content: Partial<FormContent> = {},
  record: Partial<FormDefinition> = {},
): FormDefinition {
  const { availableComponents: catalogue } = createDesignerContext();
  const container = (type: string) => catalogue.createControlConfig(type, true, type).addDesignerGridConfig();
  const build = (spec: ControlSpec, index: number): DesignControl => {
    const { id, type = "text-box", parentId = "grid", runtime = {}, designer = {} } = spec;
    const dataType = typeof runtime.dataType === "string" ? runtime.dataType : undefined;
    const builder = type === "form-container" ? container(type) : catalogue.getControlByType(type, dataType);
    const [row, column, columnSpan = 1, rowSpan = 1] = spec.cell ?? [index + 1, 1];
    if (spec.cell || parentId === "grid") builder.addGridChildConfig(row, column, columnSpan, rowSpan);
    return mergeObjects(builder.id(id).parentId(parentId).getConfig(), { runtime, designer });
  };
  const configs = [
    catalogue.createControlConfig("canvas", true, "Canvas").id("canvas").getConfig(),
    container("form-container").id("form").parentId("canvas").getConfig(),
    catalogue.getControlByType("responsive-form-grid").id("grid").parentId("form").getConfig(),
    ...controls.map(build),
  ];
  return {
    namespace: "test",
    name: "claim",
    defaultLocale: "en",
    ...record,
    content: {
      schema: { $id: modelSchemaId, type: "object", properties: {} },
      design: { controls: configs.map(FormsCommon.toModel) },
      designSchemaId: FormsCommon.designSchemaId,
      ...content,
    },
  };
}
