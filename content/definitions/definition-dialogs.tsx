import { BracketsCurlyIcon } from "@phosphor-icons/react";
import { isRecord, readRecord } from "#base/json";
import { notify } from "#shell/context";
import { ConfirmationDialog, ImportJsonDialog, openDialog, type ToolbarAction } from "#shell/widgets";
import {
  createCmsDefinition,
  type DefinitionDocument,
  type DefinitionKind,
  deleteAcl,
} from "./definitions.ts";

/** What a pasted document lacks; undefined if it is complete. */
function findLack(json: object, kind: DefinitionKind): string | undefined {
  const { objJson, objType } = readRecord(json);
  if (!isRecord(objJson)) return 'The definition must be in "objJson".';
  return kind === "type" && !objType ? 'Add the type\'s category as "objType", such as "file".' : undefined;
}

/** What a pasted document looks like. No other dialog makes ACLs, and a new subscription has none to copy. */
const forms: Record<DefinitionKind, string> = {
  namespace: '{ "objJson": { … } }',
  type: '{ "objType": "file", "objJson": { … } }',
  trait: '{ "objJson": { … } }',
  acl: '{ "objJson": { "name": "Laboratory", "permits": [{ "identity": "laboratory", "identity_type": "tenant_group", "permissions": ["browse", "read_content", "write", "delete"] }] } }',
};

interface ImportDefinitionDialogProps {
  open: boolean;
  kind: DefinitionKind;
  onCreateSuccess(created: boolean): void;
}

/** Creates a namespace, type, trait or ACL from pasted JSON. */
function ImportDefinitionDialog({ open, kind, onCreateSuccess }: ImportDefinitionDialogProps) {
  return (
    <ImportJsonDialog
      open={open}
      extraFields={
        <p>
          Paste the definition as <code>{forms[kind]}</code>.
        </p>
      }
      onSave={async (json, dialog) => {
        const lack = findLack(json, kind);
        if (lack) {
          notify("error", lack);
          return dialog.stay();
        }
        return dialog.closeIf(createCmsDefinition(json as DefinitionDocument, kind, true, dialog.signal));
      }}
      onClose={onCreateSuccess}
    />
  );
}

export const importAction = (kind: DefinitionKind): ToolbarAction => ({
  id: "importJson",
  label: "Import JSON",
  icon: BracketsCurlyIcon,
  place: "toolbar",
  run: () => openDialog((close) => <ImportDefinitionDialog open kind={kind} onCreateSuccess={close} />),
});

export interface Acl {
  id: string;
  name: string;
  description: string;
}

interface AclDeleteDialogProps {
  open: boolean;
  acl: Acl;
  onDeleteSuccess(deleted: boolean): void;
}

export function AclDeleteDialog({ open, acl, onDeleteSuccess }: AclDeleteDialogProps) {
  return (
    <ConfirmationDialog
      dialogOpen={open}
      danger
      title={`Delete ACL ${acl.name}`}
      buttonCaption="Delete"
      callbackFunction={(done) => deleteAcl(acl.id).then(done)}
      onDialogClose={onDeleteSuccess}
    >
      <p>Are you sure you want to delete the ACL: {acl.description || acl.name}?</p>
      <p>First give the objects, types and traits that have it another one.</p>
    </ConfirmationDialog>
  );
}
