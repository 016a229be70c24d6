import { Box, Button, Checkbox, FormControlLabel } from "@mui/material";
import { useState } from "react";
import {
  ConfirmationDialog,
  DialogFrame,
  ImportJsonDialog,
  type TypedValue,
  TypedValueListEditor,
} from "../index.ts";

const variables: TypedValue[] = [
  { name: "claimId", type: "string", value: "KFZ-2025-08817", text: "KFZ-2025-08817", valid: true },
  { name: "netAmount", type: "double", value: 12500, text: "12500", valid: true },
  { name: "totalLoss", type: "boolean", value: false, text: "", valid: true },
  { name: "policy", type: "json", value: '{ "number": "NW-7712', text: '{ "number": "NW-7712', valid: false },
  { name: "due", type: "date", value: "2025-07-31T10:00:00.000Z", text: "", valid: true },
];

/** Buttons that open each kind of dialog. */
export function Dialogs() {
  const [open, setOpen] = useState("");
  const [fields, setFields] = useState(variables);
  const close = () => setOpen("");
  return (
    <Box sx={{ display: "flex", gap: 2 }}>
      {["Delete", "Restore", "Variables", "Import"].map((name) => (
        <Button key={name} onClick={() => setOpen(name)}>
          {name}
        </Button>
      ))}
      <ConfirmationDialog
        danger
        dialogOpen={open === "Delete"}
        title="Delete Payout"
        buttonCaption="Delete"
        callbackFunction={(done) => setTimeout(done, 2000)}
        onDialogClose={close}
      >
        <p>Are you sure you want to delete the model: Payout?</p>
        All its versions are deleted.
      </ConfirmationDialog>
      <ConfirmationDialog
        dialogOpen={open === "Restore"}
        title="Restore file"
        buttonCaption="Restore"
        onDialogClose={close}
      >
        <p>Are you sure you want to restore the file: Accident report.pdf?</p>
        <FormControlLabel label="All versions" control={<Checkbox defaultChecked />} />
      </ConfirmationDialog>
      <DialogFrame
        open={open === "Variables"}
        title="Add variables for instance id: f3b0a912-4b7e-11f0-9c55-0242ac120007"
        onClose={close}
        main={{ label: "Inject", run: close }}
      >
        <TypedValueListEditor
          canAdd
          canEdit
          canRemove
          validateJson
          serviceName="workflow"
          inputFields={fields}
          setInputFields={setFields}
        />
      </DialogFrame>
      <ImportJsonDialog
        open={open === "Import"}
        onSave={async (_, dialog) => dialog.close()}
        onClose={close}
      />
    </Box>
  );
}
