import { Button, styled } from "@mui/material";
import { CheckCircleIcon } from "@phosphor-icons/react";
import { useRef } from "react";
import { BusyButton, OpenedBar, Tag, useBusyKeys, useSaveKey } from "#shell/widgets";

const Buttons = styled("div")({ display: "flex", gap: 8 });

interface ModelBarProps {
  /** Name of the list that the model comes from. */
  listName: string;
  name: string;
  /** The model isn't stored yet. */
  isNew: boolean;
  version: number | null;
  isChanged: boolean;
  /** False while there is nothing on the canvas. */
  isReady: boolean;
  canSave: boolean;
  onValidate(): Promise<void>;
  onSave(): Promise<void>;
  onClose(): void;
}

/** The bar above an open model: its name, state and actions. */
export function ModelBar({
  listName,
  name,
  isNew,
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
  const buttons = useRef<HTMLDivElement>(null);
  useSaveKey(buttons, save);
  return (
    <OpenedBar
      listName={listName}
      name={name}
      tags={
        <>
          {isNew && <Tag>New</Tag>}
          {version !== null && <Tag>Version {version}</Tag>}
          {isChanged && <Tag tone="carried">Unsaved</Tag>}
        </>
      }
      onClose={onClose}
    >
      {/* A field keeps the focus until the click: the change that it holds would move the buttons away. */}
      <Buttons ref={buttons} onMouseDown={(event) => event.preventDefault()}>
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
            Deploy
          </BusyButton>
        )}
      </Buttons>
    </OpenedBar>
  );
}
