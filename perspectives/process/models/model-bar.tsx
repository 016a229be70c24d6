import { Button, ButtonBase, IconButton, styled, Tooltip } from "@mui/material";
import { ArrowLeftIcon, CaretRightIcon, CheckCircleIcon } from "@phosphor-icons/react";
import { useEffect } from "react";
import { tokens } from "#shell/theme";
import { BusyButton, Tag, useBusyKeys } from "#shell/widgets";

const Bar = styled("div")(({ theme }) => ({
  display: "flex",
  alignItems: "center",
  gap: 8,
  flex: "none",
  minHeight: tokens.height.bar,
  padding: "0 12px 0 8px",
  "& .path": { display: "flex", alignItems: "center", gap: 6, flex: 1, minWidth: 0 },
  "& .path > svg": { flex: "none", color: theme.vars.palette.faint },
  "& .list": { ...theme.typography.body2, flex: "none", color: theme.vars.palette.soft },
  "& .list:hover": { color: theme.vars.palette.ink },
  "& h1": {
    ...theme.typography.h2,
    margin: "0 4px 0 0",
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
  },
}));

interface ModelBarProps {
  /** Name of the list that the model comes from. */
  listName: string;
  name: string;
  /** Null for a model that isn't stored yet. */
  version: number | null;
  isChanged: boolean;
  /** False while there is nothing on the canvas. */
  isReady: boolean;
  canSave: boolean;
  onValidate(): Promise<void>;
  onSave(): Promise<void>;
  onClose(): void;
}

/** Stands above an open model: what it is, and the way back to the list. */
export function ModelBar({
  listName,
  name,
  version,
  isChanged,
  isReady,
  canSave,
  onValidate,
  onSave,
  onClose,
}: ModelBarProps) {
  const busy = useBusyKeys();
  const isSaving = busy.has("save");
  const save = () => {
    if (canSave && isReady && !isSaving) busy.during("save", onSave);
  };
  useEffect(() => {
    const ending = new AbortController();
    const press = (event: KeyboardEvent) => {
      if (event.key.toLowerCase() !== "s" || !(event.ctrlKey || event.metaKey)) return;
      event.preventDefault();
      save();
    };
    window.addEventListener("keydown", press, ending);
    return () => ending.abort();
  });
  return (
    <Bar>
      <Tooltip title={`Back to ${listName}`}>
        <IconButton aria-label={`Back to ${listName}`} onClick={onClose}>
          <ArrowLeftIcon size={16} />
        </IconButton>
      </Tooltip>
      <div className="path">
        <ButtonBase className="list" onClick={onClose}>
          {listName}
        </ButtonBase>
        <CaretRightIcon size={12} />
        <h1 title={name}>{name}</h1>
        <Tag>{version === null ? "New" : `Version ${version}`}</Tag>
        {isChanged && <Tag tone="carried">Unsaved</Tag>}
      </div>
      <BusyButton
        busy={busy.has("validate")}
        disabled={!isReady}
        startIcon={<CheckCircleIcon size={16} />}
        onClick={() => busy.during("validate", onValidate)}
      >
        Validate
      </BusyButton>
      <Button onClick={onClose}>{isChanged ? "Discard changes" : "Close"}</Button>
      {canSave && (
        <BusyButton variant="contained" color="primary" busy={isSaving} disabled={!isReady} onClick={save}>
          Save
        </BusyButton>
      )}
    </Bar>
  );
}
