/** The three uses of the constraints editor: a property's own constraints, and those that block a deletion or conversion. */
import { newId } from "#base/id";
import type { DesignControl } from "#forms/definition";
import { ROW_ID } from "#forms/protocol";
import type { ConstraintRow } from "../schema/index.ts";
import type { DesignerContext, PendingChange } from "../services/index.ts";
import { EditConstraints } from "./constraints-editor.ts";
import { confirmAction, createButton, secondary } from "./draft-dialog.ts";

const STALE_CONSTRAINTS_MODEL_ID = "b64562ddd8844665b1d20c68e400e834";
const TYPE_CHANGE_CONSTRAINTS_MODEL_ID = "e4a7464e1dfe46b198faa3ff80f57356";

/** Edits the constraints of a control's property and their message. Saving is one undoable change. Resolves on closing. */
export async function openConstraintsDialog(context: DesignerContext, config: DesignControl): Promise<void> {
  const { constraintsManager, formSchemaManager } = context;
  const { strings, general } = getStrings(context);
  const { constraintsErrorMessage } = formSchemaManager.getSettings(config);
  const isOneEnough = formSchemaManager.getMergedProperty(config).qvExpressions?.conjunctiveOperator === "OR";
  const saved = constraintsManager.getConstraintRows(config);
  const createRow = () => constraintsManager.createConstraintRow(config);
  const draft = { constraints: saved.length > 0 ? [...saved] : [createRow()], constraintsErrorMessage };
  const isAccepted = await EditConstraints.openDialog(context, {
    itemId: "constraints",
    title: strings.constraints,
    subtitle: isOneEnough ? strings.valueMustMeetOneCondition : strings.valueMustMeetAllConditions,
    draft,
    fields: [
      {
        type: "text-box",
        id: "message",
        propertyPath: "constraintsErrorMessage",
        label: { text: strings.errorMessage },
        placeholder: strings.errorMessagePlaceholder,
      },
    ],
    buttons: [createButton("save", strings.save), createButton("cancel", general.cancel, secondary)],
    createRow,
  });
  if (!isAccepted) return;
  const transactionId = newId();
  const deleted = saved.filter((row) => !draft.constraints.includes(row));
  await constraintsManager.storeConstraints(draft.constraints, deleted, transactionId);
  // An untouched message may be that of the default locale, which must not become a translation.
  if (draft.constraintsErrorMessage !== constraintsErrorMessage)
    await formSchemaManager.updateProperty(
      config,
      { constraintsErrorMessage: draft.constraintsErrorMessage },
      transactionId,
    );
}

/**
 * To be awaited before controls are deleted. True at once unless constraints of other properties use theirs; then
 * true when the user has mended those and pressed "Delete". The mends join `transactionId`.
 */
export function resolveStaleConstraints(
  context: DesignerContext,
  controlIds: readonly string[],
  transactionId: string,
): Promise<boolean> {
  const { itemManagerHelper, formSchemaManager } = context;
  const { strings, general } = getStrings(context);
  const descendants = controlIds.flatMap((id) =>
    itemManagerHelper.getAllModelsThatBelongToContainer(id).map((model) => model.id),
  );
  const deletedIds = new Set([...controlIds, ...descendants]);
  const controls = formSchemaManager.getBoundControls();
  const paths = new Set(controls.map(({ runtime }) => runtime.propertyPath));
  for (const { id, runtime } of controls) if (!deletedIds.has(id)) paths.delete(runtime.propertyPath);
  return resolveLinkedConstraints(context, { stalePaths: [...paths] }, transactionId, {
    itemId: STALE_CONSTRAINTS_MODEL_ID,
    title: paths.size > 1 ? strings.fixIssuesToDeleteComponents : strings.fixIssuesToDeleteComponent,
    subtitle: strings.fixOrDeleteBlockingConstraints,
    action: general.delete,
  });
}

/** After a change: tells of constraints that no longer fit and did so `before`. */
export function announceMisfits(
  { designer, constraintsManager }: DesignerContext,
  before: readonly string[],
): void {
  const paths = constraintsManager.getPathsWithMisfits().filter((path) => !before.includes(path));
  if (paths.length > 0) designer?.showNotice("constraintsMisfit", paths);
}

/** As `resolveStaleConstraints`, before a control's "runtime.repeating" becomes `isRepeating`. */
export function resolveTypeChange(
  context: DesignerContext,
  config: DesignControl,
  isRepeating: boolean,
  transactionId: string,
): Promise<boolean> {
  const { strings } = getStrings(context);
  return resolveLinkedConstraints(
    context,
    { stalePaths: [config.runtime.propertyPath], isRepeating },
    transactionId,
    {
      itemId: TYPE_CHANGE_CONSTRAINTS_MODEL_ID,
      title: isRepeating ? strings.fixIssuesToConvertToRepeating : strings.fixIssuesToConvertToSingleValue,
      subtitle: strings.fixOrDeleteBlockingConstraintsTypeChange,
      action: isRepeating ? strings.convertToRepeating : strings.convertToSingleValue,
    },
  );
}

/** A confirmed deletion is stored at once; changed rows only with the action. */
async function resolveLinkedConstraints(
  context: DesignerContext,
  pending: PendingChange,
  transactionId: string,
  { action, ...texts }: Record<"itemId" | "title" | "subtitle" | "action", string>,
): Promise<boolean> {
  const { constraintsManager } = context;
  const draft = { constraints: constraintsManager.getLinkedConstraints(pending) };
  if (draft.constraints.length === 0) return true;
  const isAccepted = await EditConstraints.openDialog(context, {
    ...texts,
    draft,
    pending,
    buttons: [
      createButton("delete", action, { disabled: true }),
      createButton("close", getStrings(context).general.close, secondary),
    ],
    async beforeDeleteRow(row) {
      const isConfirmed = await showConfirmationDialog(context, row);
      if (isConfirmed) await constraintsManager.storeConstraints([], [row], transactionId);
      return isConfirmed;
    },
  });
  if (isAccepted) await constraintsManager.storeConstraints(draft.constraints, [], transactionId);
  return isAccepted;
}

function showConfirmationDialog(context: DesignerContext, row: ConstraintRow): Promise<boolean> {
  const { strings, general } = getStrings(context);
  return confirmAction(context, {
    itemId: `confirmation-${row[ROW_ID]}`,
    title: strings.confirmDeletion,
    text: strings.deletingConstraintIsIrreversible,
    action: general.delete,
  });
}

function getStrings({ strings }: DesignerContext) {
  return {
    strings: strings.getLocalisationsForControl("constraintsEditor"),
    general: strings.getLocalisationsForControl("general"),
  };
}
