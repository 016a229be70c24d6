import { Button, styled } from "@mui/material";
import { callForms } from "#content/forms";
import {
  DialogFrame,
  focusListIfLost,
  LoadStatus,
  openDialog,
  type RunningDialog,
  Tag,
  useLoad,
} from "#shell/widgets";

const Drafts = styled("ul")(({ theme }) => ({
  flex: "none",
  maxHeight: 160,
  margin: 0,
  padding: "4px 16px",
  overflow: "auto",
  borderBottom: `1px solid ${theme.vars.palette.line}`,
  "& li": { display: "flex", alignItems: "center", gap: 8, padding: "4px 0" },
  "& .name": { flex: 1, minWidth: 0, overflowWrap: "anywhere" },
}));

interface UnsavedDraftsProps {
  /** Another value lists the drafts again. */
  version: unknown;
  onOpen(localReference: string): void;
}

/** The drafts of this browser that the service doesn't have. A form that was never saved is found only here. */
export function UnsavedDrafts({ version, onOpen }: UnsavedDraftsProps) {
  const load = useLoad("drafts", () => callForms("listLocalForms", {}, { quiet: true }), version);
  const drafts = load.data?.filter(({ metadata }) => metadata.hasUnsavedChanges) ?? [];
  const askToDiscard = (localReference: string, name = "") =>
    openDialog((close) => {
      const discard = async (dialog: RunningDialog) => {
        const discarded = await callForms("deleteLocalForm", { localReference });
        await load.reload();
        return dialog.closeIf(discarded.ok, focusListIfLost);
      };
      return (
        <DialogFrame
          open
          width="small"
          title={`Discard the draft of ${name}`}
          onClose={close}
          main={{ label: "Discard", danger: true, run: discard }}
        >
          <p>Its unsaved changes are lost. The saved versions stay.</p>
        </DialogFrame>
      );
    });
  if (drafts.length === 0) return <LoadStatus load={load} name="drafts" />;
  return (
    <Drafts aria-label="Unsaved drafts">
      {drafts.map(({ localRef, metadata: { namespace, name } }) => (
        <li key={localRef}>
          <Tag tone="carried">Unsaved draft</Tag>
          <span className="name">{`${namespace} / ${name}`}</span>
          <Button onClick={() => onOpen(localRef)}>Continue</Button>
          <Button variant="text" onClick={() => askToDiscard(localRef, name)}>
            Discard
          </Button>
        </li>
      ))}
    </Drafts>
  );
}
