import { ButtonBase, IconButton, Popover, styled, Tooltip } from "@mui/material";
import { SlidersHorizontalIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { CopyButton, Tag } from "#shell/widgets";
import { ColumnsMenu } from "./columns-menu.tsx";
import { readableExpression } from "./query/index.ts";
import { useSearch, useShownSearch, useUnsaved } from "./search-store.ts";

const Bar = styled("div")(({ theme }) => ({
  display: "flex",
  alignItems: "center",
  gap: 8,
  "& strong": { ...theme.typography.h2, overflow: "hidden", textOverflow: "ellipsis", whiteSpace: "nowrap" },
  "& .expression": {
    flex: "0 1 auto",
    minWidth: 0,
    display: "block",
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
    color: theme.vars.palette.soft,
  },
}));

function Expression({ text }: { text: string }) {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  return (
    <>
      <ButtonBase
        className="expression code"
        aria-label="Expression"
        aria-haspopup="dialog"
        onClick={(event) => setAnchor(event.currentTarget)}
      >
        {text}
      </ButtonBase>
      <Popover
        open={anchor !== null}
        anchorEl={anchor}
        onClose={() => setAnchor(null)}
        anchorOrigin={{ vertical: "bottom", horizontal: "left" }}
      >
        <div style={{ display: "flex", gap: 8, padding: 12, maxWidth: 640 }}>
          <code style={{ overflowWrap: "anywhere", userSelect: "text" }}>{text}</code>
          <CopyButton text={text} name="expression" />
        </div>
      </Popover>
    </>
  );
}

interface ResultsBarProps {
  /** The builder stands above. */
  building: boolean;
  onBuild(building: boolean): void;
}

/** Names the search, and says what the service is asked for. */
export function ResultsBar({ building, onBuild }: ResultsBarProps) {
  const search = useShownSearch();
  const file = useSearch((state) => state.file);
  const isUnsaved = useUnsaved();
  const expression = readableExpression(search);
  return (
    <Bar>
      <Tooltip title={building ? "Hide the conditions" : "Show the conditions"}>
        <IconButton aria-label="Conditions" aria-expanded={building} onClick={() => onBuild(!building)}>
          <SlidersHorizontalIcon />
        </IconButton>
      </Tooltip>
      {file && <strong title={file.name}>{file.name}</strong>}
      {isUnsaved && <Tag tone="carried">Changed</Tag>}
      <ColumnsMenu />
      {expression && <Expression text={expression} />}
    </Bar>
  );
}
