import { Button, Checkbox, FormControlLabel, styled } from "@mui/material";
import { ExportIcon, FolderOpenIcon } from "@phosphor-icons/react";
import { useRef, useState } from "react";
import type { LoginDraft } from "./login-draft.ts";
import { Message } from "./message.tsx";

const FileActions = styled("div")(({ theme }) => ({
  display: "grid",
  gridTemplateColumns: "auto auto",
  justifyContent: "end",
  justifyItems: "end",
  columnGap: 20,
  rowGap: 4,
  "& label": { gridColumn: "1 / -1", margin: 0, gap: 4, color: theme.vars.palette.soft },
}));

/** Loads settings that somebody passed on into the form, and saves the form's own. */
export function SettingsFileActions({ draft }: { draft: LoginDraft }) {
  const chooser = useRef<HTMLInputElement>(null);
  const [withConfiguration, setWithConfiguration] = useState(false);
  return (
    <FileActions>
      <Button variant="text" startIcon={<FolderOpenIcon />} onClick={() => chooser.current?.click()}>
        Import
      </Button>
      <Button
        variant="text"
        startIcon={<ExportIcon />}
        onClick={() => draft.exportSettingsFile(withConfiguration)}
      >
        Export
      </Button>
      <FormControlLabel
        label="Include the configuration"
        control={
          <Checkbox
            size="small"
            checked={withConfiguration}
            onChange={({ target }) => setWithConfiguration(target.checked)}
          />
        }
      />
      <input
        ref={chooser}
        type="file"
        accept=".json,application/json"
        hidden
        aria-label="Settings file"
        onChange={({ target }) => {
          const file = target.files?.[0];
          if (file) void draft.importSettingsFile(file);
          // Otherwise a second choice of the same file would go unnoticed.
          target.value = "";
        }}
      />
    </FileActions>
  );
}

/** The result of the last import. */
export function ImportMessage({ draft: { imported, hasConfiguration } }: { draft: LoginDraft }) {
  if (!imported) return null;
  if (imported.problem) {
    return <Message kind="failed" title={imported.problem.reason} text={imported.problem.advice} />;
  }
  const what = hasConfiguration ? "The form and the configuration come" : "The form comes";
  return (
    <Message
      kind="here"
      title={`${what} from ${imported.name}.`}
      text={`Changes apply after you save.${hasConfiguration ? " A configuration that the subscription has itself comes first." : ""}`}
    />
  );
}
