import { styled } from "@mui/material";
import { UploadSimpleIcon } from "@phosphor-icons/react";
import { type DragEvent, type ReactNode, useState } from "react";
import { droppedFiles } from "#content/upload";
import { tokens } from "#shell/theme";

const Area = styled("div")(({ theme }) => ({
  position: "relative",
  display: "flex",
  flex: 1,
  minWidth: 0,
  "& > .invitation": {
    position: "absolute",
    inset: 4,
    zIndex: 4,
    display: "flex",
    alignItems: "center",
    justifyContent: "center",
    border: `2px dashed ${theme.vars.palette.here}`,
    borderRadius: tokens.radius.panel,
    background: `color-mix(in srgb, ${theme.vars.palette.hereSoft} 35%, transparent)`,
    pointerEvents: "none",
  },
  "& > .invitation span": {
    ...theme.typography.h3,
    display: "flex",
    gap: 8,
    padding: "8px 14px",
    borderRadius: tokens.radius.panel,
    color: theme.vars.palette.onHere,
    background: theme.vars.palette.here,
  },
}));

interface DropTargetProps {
  /** Where the files go. */
  name: string;
  onFiles?(files: File[]): void;
  children: ReactNode;
}

/** Takes files from the desktop, and says so while they are held over it. */
export function DropTarget({ name, onFiles, children }: DropTargetProps) {
  const [over, setOver] = useState(false);
  const isUpload = ({ dataTransfer }: DragEvent) =>
    onFiles !== undefined && dataTransfer.types.includes("Files");
  const hold = (event: DragEvent) => {
    if (!isUpload(event)) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = "copy";
    setOver(true);
  };
  const leave = (event: DragEvent) => {
    if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setOver(false);
  };
  const drop = (event: DragEvent) => {
    // Not by `over`: a quick drop comes before the last hold has been rendered.
    if (!isUpload(event)) return;
    event.preventDefault();
    setOver(false);
    const files = droppedFiles(event.dataTransfer);
    if (files.length > 0) onFiles?.(files);
  };
  return (
    <Area onDragOver={hold} onDragLeave={leave} onDrop={drop}>
      {children}
      {over && (
        <div className="invitation">
          <span>
            <UploadSimpleIcon size={18} />
            Upload to {name}
          </span>
        </div>
      )}
    </Area>
  );
}
