import { Button, IconButton, styled, Tooltip } from "@mui/material";
import { PlusIcon, TrashIcon } from "@phosphor-icons/react";
import { type DragEvent, useRef, useState } from "react";
import { givenFiles } from "#base/file";
import { ObjectIcon } from "#content/objects";
import { tokens } from "#shell/theme";
import { droppedFiles } from "./dropped-files.ts";

const Area = styled("section")(({ theme }) => ({
  // In a grid, a long file name would widen all fields.
  minWidth: 0,
  padding: 8,
  border: `1px dashed ${theme.vars.palette.edge}`,
  borderRadius: tokens.radius.control,
  "&[data-over=true]": { borderColor: theme.vars.palette.here, background: theme.vars.palette.hereSoft },
  "& ul": {
    maxHeight: 5 * tokens.height.listRow,
    margin: 0,
    padding: 0,
    overflow: "auto",
    listStyle: "none",
  },
  "& li": { display: "flex", alignItems: "center", gap: 8, height: tokens.height.listRow, paddingLeft: 4 },
  "& .name": { overflow: "hidden", textOverflow: "ellipsis", whiteSpace: "nowrap" },
  "& .size": { flex: 1, color: theme.vars.palette.soft, whiteSpace: "nowrap" },
  "& .invitation": { display: "flex", alignItems: "center", gap: 12, color: theme.vars.palette.soft },
  "& .required": { color: theme.vars.palette.failed },
}));

interface FileListProps {
  files: readonly File[];
  onChange(files: readonly File[]): void;
  /** Accepts only one file. */
  single?: boolean;
}

/** The files to upload, at least one: dropped here, or chosen. */
export function FileList({ files, onChange, single = false }: FileListProps) {
  const input = useRef<HTMLInputElement>(null);
  const [over, setOver] = useState(false);
  const add = (added: readonly File[]) => {
    if (added.length > 0) onChange(single ? added.slice(0, 1) : [...files, ...added]);
  };
  const drop = (event: DragEvent) => {
    event.preventDefault();
    setOver(false);
    add(droppedFiles(event.dataTransfer));
  };
  const verb = files.length === 0 ? "Choose" : single ? "Choose another" : "Add";
  return (
    <Area
      aria-label="Files"
      data-over={over}
      onDragOver={(event) => {
        event.preventDefault();
        setOver(true);
      }}
      onDragLeave={() => setOver(false)}
      onDrop={drop}
    >
      {files.length > 0 && (
        <ul>
          {files.map((file, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same file may be there twice.
            <li key={`${file.name} ${index}`}>
              <ObjectIcon object={{ category: "file", mime_type: file.type }} />
              <span className="name" title={file.name}>
                {file.name}
              </span>
              <span className="size">{file.size.toLocaleString()} bytes</span>
              <Tooltip title="Remove">
                <IconButton
                  aria-label={`Remove ${file.name}`}
                  onClick={() => onChange(files.toSpliced(index, 1))}
                >
                  <TrashIcon size={16} />
                </IconButton>
              </Tooltip>
            </li>
          ))}
        </ul>
      )}
      <div className="invitation">
        <Button variant="text" startIcon={<PlusIcon size={16} />} onClick={() => input.current?.click()}>
          {verb} {single ? "file" : "files"}
        </Button>
        {files.length === 0 && (
          <span>
            {single ? "or drop it here" : "or drop them here"}
            <span className="required"> *</span>
          </span>
        )}
      </div>
      <input
        ref={input}
        hidden
        type="file"
        multiple={!single}
        onChange={({ target }) => {
          add(givenFiles(target.files));
          target.value = "";
        }}
      />
    </Area>
  );
}
