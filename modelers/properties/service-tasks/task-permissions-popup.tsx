/*
 * Edits the permissions of a capture task as a record with one switch per entry of `labels`. The
 * same keys go to `recordPopup` as the record's members, so the form and the stored record cover
 * the same set.
 */
import type { JsonRecord } from "#base/json";
import type { FormProps, PropertyPopup } from "#modelers/frame";
import { InfoTip } from "#modelers/kit";
import { RowSwitch } from "../lists/row-fields.tsx";
import { recordPopup } from "./record-popup.ts";

/**
 * The keys are the member names in the stored record, so renaming one would lose touch with
 * existing models. Their order is the order of the switches.
 */
const labels = {
  allowimageedit: "Edit images",
  allowscanandimport: "Scan and import",
  allowreviewdocuments: "Review documents",
  allowdeletingpages: "Delete pages",
  allowmovingpages: "Move pages",
  allowcopyingpages: "Copy pages",
};

const PermissionsForm = ({ draft, onChange }: FormProps<JsonRecord>) => (
  <>
    <InfoTip
      summary="What users may do in the capture task."
      tip="If every switch is off, no permissions are stored in the model."
    />
    <div className="task-permissions">
      {Object.entries(labels).map(([member, label]) => (
        <RowSwitch key={member} row={draft} member={member} label={label} onChange={onChange} />
      ))}
    </div>
  </>
);

/** The permissions on the task that the capture operation CREATE_TASK creates. */
export const taskPermissions: PropertyPopup = {
  type: "task-permissions",
  ...recordPopup({ size: "small", members: Object.keys(labels), Form: PermissionsForm }),
};
