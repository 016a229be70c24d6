import { Button, styled } from "@mui/material";
import { WarningCircleIcon } from "@phosphor-icons/react";
import { useRef, useState } from "react";
import { tokens } from "#shell/theme";
import { BusyButton } from "../busy-button.tsx";
import { UnsavedGuard } from "../guard/unsaved-guard.tsx";
import { refuseEntries } from "../refuse-entries.ts";
import { Tag } from "../tag.tsx";
import type { Form } from "./use-form.ts";
import { useSaveKey } from "./use-save-key.ts";

const Foot = styled("footer")(({ theme }) => ({
  display: "flex",
  alignItems: "center",
  gap: 8,
  flex: "none",
  height: tokens.height.saveBar,
  padding: "0 16px",
  borderTop: `1px solid ${theme.vars.palette.line}`,
  background: theme.vars.palette.surface,
  "& .errors": {
    display: "flex",
    alignItems: "center",
    gap: 4,
    minWidth: 0,
    marginLeft: 4,
    color: theme.vars.palette.failed,
  },
  "& .MuiButton-root": { height: tokens.height.controlInForm, padding: "0 14px" },
  "& .MuiButton-root:first-of-type": { marginLeft: "auto" },
  // The fields go on behind it on paper.
  "@media print": { display: "none" },
}));

interface SaveBarProps<Values extends object> {
  form: Form<Values>;
  /** Answers true when the values are stored. */
  onSave(values: Values): Promise<boolean>;
  saveLabel?: string;
}

/**
 * The foot of a form, right behind the element with its fields: counts changes and errors, saves (also by Ctrl S), and asks
 * before changes get lost.
 */
export function SaveBar<Values extends object>({ form, onSave, saveLabel = "Save" }: SaveBarProps<Values>) {
  const [busy, setBusy] = useState(false);
  const count = form.changed.length;
  const changes = `${count} ${count === 1 ? "change" : "changes"}`;
  const wrong = [...form.errors.keys()].map((name) => form.fields[name]?.label).join(", ");
  const save = async () => {
    setBusy(true);
    try {
      await refuseEntries(foot.current?.previousElementSibling, () => form.submit(onSave));
    } finally {
      setBusy(false);
    }
  };
  const foot = useRef<HTMLElement>(null);
  useSaveKey(foot, () => busy || save());
  return (
    // The field keeps the focus until the click: an error that shows when it is left would move the buttons away.
    <Foot ref={foot} onMouseDown={(event) => event.preventDefault()}>
      {count > 0 && <Tag tone="carried">{changes}</Tag>}
      {wrong && (
        <span className="errors">
          <WarningCircleIcon size={16} />
          {form.errors.size} to correct: {wrong}
        </span>
      )}
      <Button disabled={count === 0 || busy} onClick={form.discard}>
        Discard
      </Button>
      <BusyButton variant="contained" color="primary" busy={busy} onClick={save}>
        {saveLabel}
      </BusyButton>
      <UnsavedGuard hasChanges={count > 0} onDiscard={form.discard}>
        {changes} {count === 1 ? "isn't" : "aren't"} saved yet.
      </UnsavedGuard>
    </Foot>
  );
}
