/** The control models of a design, and the tree that their `runtime.parentId` links form. */

import { schemaBase } from "../schema.ts";
import { getMember, isNonEmptyString } from "../values.ts";
import type { DesignControl } from "./design-control.ts";
import type { ControlModel, Design } from "./form-definition.ts";

/** Marks an item model as the model of a control. */
export const controlSchemaId = `${schemaBase}/kzr/mirn/ui/1.0.0/designerControls`;
export const designSchemaId = `${schemaBase}/kzr/mirn/ui/2.0.0/Design`;

/** Item models of any kind, as a list or by id. */
type Models = readonly unknown[] | Record<string, unknown> | undefined;

export function isValidDesign(design: unknown): design is Design {
  const controls = getMember(design, "controls");
  return Array.isArray(controls) && controls.length > 0;
}

/** An old design lists bare controls instead of models. */
export function isOldDesign(design: unknown): boolean {
  return isValidDesign(design) && !["schemaId", "data"].every((name) => name in Object(design.controls[0]));
}

export function toModel(control: DesignControl): ControlModel {
  return { id: control.id, data: control, schemaId: controlSchemaId };
}

export function getAllControlModels(models: Models): ControlModel[] {
  return Object.values(models ?? []).filter(
    (model): model is ControlModel => getMember(model, "schemaId") === controlSchemaId,
  );
}

export function findRootModel(
  models: readonly ControlModel[],
  controlId: string | undefined,
): ControlModel | undefined {
  return models.find((model) => model.data && model.data.id === controlId);
}

/** The container, then its descendants; empty when it isn't there. */
export function getAllModelsThatBelongToContainer(
  models: Models,
  containerId: string | undefined,
): ControlModel[] {
  const controlModels = getAllControlModels(models);
  const container = findRootModel(controlModels, containerId);
  if (!container) return [];
  const result = [container];
  findAllChildrenOfContainer(container, controlModels, result);
  return result;
}

/** Appends the descendants to `result`, each container before its children. */
export function findAllChildrenOfContainer(
  container: ControlModel,
  models: readonly ControlModel[],
  result: ControlModel[],
): void {
  // A damaged design may link its containers in a cycle.
  const visited = new Set([container]);
  const visit = (parent: ControlModel) => {
    for (const model of models) {
      if (model.data?.runtime?.parentId !== parent.data.id || visited.has(model)) continue;
      visited.add(model);
      result.push(model);
      if (model.data.designer?.isContainer === true) visit(model);
    }
  };
  visit(container);
}

/** Appends to `paths` the new property paths that are bound at or below the first model. */
export function getPropertyPathList(paths: string[], models: readonly ControlModel[]): string[] {
  for (const { data } of getAllModelsThatBelongToContainer(models, models[0]?.data?.id)) {
    const path = data.runtime?.propertyPath;
    if (isNonEmptyString(path) && !paths.includes(path)) paths.push(path);
  }
  return paths;
}

export function getPropertyPathsFromDesign(design: unknown): string[] {
  return isValidDesign(design) ? getPropertyPathList([], design.controls) : [];
}
