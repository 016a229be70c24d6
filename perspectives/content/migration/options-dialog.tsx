/*
 * Edits the migration options on a draft, which reaches the store only when the user confirms. The
 * controls come from two tables, one for options that are on or off and one for options with a
 * fixed set of values. The key in a row is both the option that is read and the one that is
 * written.
 */
import { Box, Checkbox, FormControlLabel, Typography } from "@mui/material";
import { useState } from "react";
import { Choice, DialogFrame, StackedField } from "#shell/widgets";
import { changeOptions, useMigration } from "./migration-store.ts";

/** What no option copies, and no single item has a warning for. */
export const neverCopied =
  "Never copied: the source folder or case itself, objects that are only linked into it, history, and who created or changed an object and when.";

/**
 * `as const` keeps the keys literal, so the compiler can check that `options[key]` exists and
 * suits a checkbox.
 */
const switches = [
  ["allVersions", "Copy all versions, not only the latest"],
  ["includeRenditions", "Copy renditions"],
  ["includeMarkups", "Copy markups"],
  ["createViewer", "Create viewer publications"],
  ["createNewDefinitions", "Create missing types, traits and workspace types"],
] as const;

/**
 * The property names in the third place are the stored values, and the texts are only shown: "Go
 * on" stores "skip" in `aclErrorResolution`.
 */
const choices = [
  [
    "conflictResolution",
    "When an object exists in the destination",
    { skip: "Skip it", update: "Update it", error: "Report an error" },
  ],
  [
    "aclErrorResolution",
    "When an ACL or a workspace role can't be copied",
    { error: "Report an error", skip: "Go on" },
  ],
  [
    "markupId",
    "Markups belong to",
    { objectId: "Object ID", blobId: "Blob ID", downloadLink: "Download link" },
  ],
] as const;

/** What a run copies, and what it does about conflicts. */
export function OptionsDialog({ onClose }: { onClose(): void }) {
  // Read once and without a subscription, so a change in the store doesn't replace the draft while
  // the dialog is open. The handlers below copy the draft with a spread and leave the store's own
  // object as it is.
  const [options, setOptions] = useState(() => useMigration.getState().options);
  // Hands over the whole draft, with the options that weren't touched. Closing the dialog in
  // another way calls `onClose` alone, which drops the draft.
  const apply = () => {
    changeOptions(options);
    onClose();
  };
  return (
    <DialogFrame
      open
      title="Change migration options"
      width="small"
      onClose={onClose}
      main={{ label: "Change", run: apply }}
    >
      <Box sx={{ display: "grid", gap: "10px" }}>
        {switches.map(([key, label]) => (
          <FormControlLabel
            key={key}
            sx={{ m: 0, gap: 2 }}
            label={label}
            control={
              <Checkbox
                size="small"
                checked={options[key]}
                onChange={(_, value) => setOptions({ ...options, [key]: value })}
              />
            }
          />
        ))}
        {choices.map(([key, label, labels]) => (
          <StackedField key={key} label={label}>
            {(field) => (
              <Choice
                {...field}
                value={options[key]}
                choices={Object.entries(labels).map(([val, text]) => ({ val, label: text }))}
                onChange={(value) => setOptions({ ...options, [key]: value })}
              />
            )}
          </StackedField>
        ))}
        <Typography sx={{ color: "soft" }}>{neverCopied}</Typography>
      </Box>
    </DialogFrame>
  );
}
