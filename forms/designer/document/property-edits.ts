/** Changes of what the form says about its properties. */
import { newId } from "#base/id";
import { type DesignControl, deepCopy, isEqualObjects } from "#forms/definition";
import { isWithin } from "#forms/protocol";
import {
  hasProperty,
  type PropertySettings,
  type PropertySnapshot,
  type PropertyState,
  toFormProperty,
  withConstraintPaths,
  withOwnRowSchema,
  writeSettings,
} from "../schema/index.ts";
import type { FormDocument } from "./form-document.ts";
import { change } from "./models.ts";
import {
  addPropertyToPropertyModel,
  addState,
  bindModel,
  getBoundControls,
  getModelSchemaProperty,
  getPropertyContext,
  getState,
  isUnclaimed,
  synchronize,
} from "./properties.ts";

/** Stores settings of the control's property as an undoable change. Texts go to `locale`, by default the current one. */
export function updateProperty(
  form: FormDocument,
  config: DesignControl,
  changes: Partial<PropertySettings>,
  transactionId = newId(),
  locale?: string,
): Promise<void> {
  const context = getPropertyContext(form, config, locale);
  return edit(form, config, transactionId, (state) => writeSettings(state, changes, context));
}

/** Edits wait for each other, since each starts from the state that the one before has left. */
function edit(
  form: FormDocument,
  config: DesignControl,
  transactionId: string,
  write: (state: PropertyState) => PropertyState,
): Promise<void> {
  const result = Promise.allSettled([form.lastPropertyEdit]).then(async () => {
    addPropertyToPropertyModel(form, config);
    const state = getState(form, config);
    const id = form.propertyModelIds.get(config.runtime.propertyPath);
    const changed = state && write(state);
    if (id && !isEqualObjects(changed, state)) await change(form, "state", changed, id, transactionId);
  });
  form.lastPropertyEdit = result;
  return result;
}

/**
 * Binds the control, and a table's columns, to a free path. Other controls of the old property keep it; when
 * there are none, the constraints that read it follow.
 */
export async function renameProperty(
  form: FormDocument,
  config: DesignControl,
  newPath: string,
  transactionId: string,
): Promise<void> {
  const oldPath = config.runtime.propertyPath;
  const controls = synchronize(form);
  const isShared = controls.some(({ id, runtime }) => id !== config.id && runtime.propertyPath === oldPath);
  const moved = controls.filter(
    ({ id, runtime }) =>
      id === config.id || (runtime.parentId === config.id && isWithin(runtime.propertyPath, oldPath)),
  );
  const renames = new Map<string, string>();
  for (const control of moved) {
    const from = control.runtime.propertyPath;
    const to = newPath + from.slice(oldPath.length);
    const renamed = { ...control, runtime: { ...control.runtime, propertyPath: to } };
    const id = form.propertyModelIds.get(from);
    // The model goes along where it can, since the history refers to it.
    if (id && !isShared) bindModel(form, renamed, id);
    else copyProperty(form, control, renamed);
    renames.set(from, to);
    await change(form, "runtime.propertyPath", to, control.id, transactionId);
  }
  if (isShared) return;
  for (const control of synchronize(form))
    await edit(form, control, transactionId, (state) =>
      withConstraintPaths(state, (path) => renames.get(path) ?? path),
    );
}

/** Gives a pasted or duplicated control the settings of its `source`, which may have been cut. */
export function copyProperty(form: FormDocument, source: DesignControl, config: DesignControl): void {
  const state = getState(form, source);
  if (!state || !hasProperty(config) || form.propertyModelIds.has(config.runtime.propertyPath)) return;
  const keywords = state.controlKind ? withOwnRowSchema(state.keywords) : state.keywords;
  addState(form, config, deepCopy({ ...state, keywords }));
}

/**
 * Gives a control from another form its settings, unless this form has its own for the property. `paths` has the new
 * path of each property that came along; a constraint that reads one which is neither there nor in the model goes.
 */
export function restoreSnapshot(
  form: FormDocument,
  config: DesignControl,
  snapshot: PropertySnapshot,
  paths: ReadonlyMap<string, string>,
): void {
  const path = config.runtime.propertyPath;
  if (!hasProperty(config) || form.propertyModelIds.has(path) || isUnclaimed(form, path)) return;
  const isInModel = (other: string) => getModelSchemaProperty(form, other) !== undefined;
  const state = isInModel(path) ? snapshot.state : toFormProperty(snapshot, config);
  const restored = withConstraintPaths(
    state,
    (other) => paths.get(other) ?? (isInModel(other) ? other : undefined),
  );
  if (countConstraints(restored) < countConstraints(state)) form.lostConstraints.add(config.id);
  addState(form, config, restored);
}

const countConstraints = ({ keywords }: PropertyState) =>
  Object.keys(keywords.qvExpressions?.constraints ?? {}).length;

/** The properties that `restoreSnapshot` took a constraint from. Each is given once, when its control is in the design. */
export function takePathsWithLostConstraints(form: FormDocument): string[] {
  if (form.lostConstraints.size === 0) return [];
  const arrived = getBoundControls(form).filter(({ id }) => form.lostConstraints.has(id));
  for (const { id } of arrived) form.lostConstraints.delete(id);
  return arrived.map(({ runtime }) => runtime.propertyPath);
}
