import { ButtonBase, IconButton, Popover, styled, Tooltip } from "@mui/material";
import { SlidersHorizontalIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { tokens } from "#shell/theme";
import { CopyButton, Tag } from "#shell/widgets";
import { ColumnsMenu } from "./columns-menu.tsx";
import { finishedSearch, readableRequest } from "./query/index.ts";
import { results } from "./results.ts";
import { useSearch, useShownSearch, useUnsaved } from "./search-store.ts";

const Bar = styled("div")(({ theme }) => ({
  display: "flex",
  alignItems: "center",
  gap: 8,
  "& strong": {
    ...theme.typography.h2,
    minWidth: 60,
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
  },
  "& .request": {
    // The name keeps its room.
    flexShrink: 100,
    minWidth: 0,
    display: "block",
    padding: "0 6px",
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
    borderRadius: tokens.radius.tag,
    color: theme.vars.palette.soft,
  },
  "& .request[data-edited=true]": { background: theme.vars.palette.carriedSoft },
  // Beside a wide form there is room for the name alone, or else for the request.
  "@container (width < 400px)": { "& > :not(strong), & > strong ~ .request": { display: "none" } },
}));

const Text = styled("div")({
  display: "flex",
  gap: 8,
  maxWidth: tokens.width.dialog,
  padding: 12,
  "& code": { overflowWrap: "anywhere", userSelect: "text" },
});

/** What the service is asked for. It is yellow from a change on until the search runs again. */
function RequestText() {
  const text = readableRequest(finishedSearch(useShownSearch()));
  const sent = results.useState(({ scope }) => scope);
  const isEdited = sent.category !== "" && text !== readableRequest(sent);
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  return (
    <>
      <Tooltip describeChild title={isEdited ? "Changed since the search ran" : ""}>
        <ButtonBase
          className="request code"
          data-edited={isEdited}
          aria-haspopup="dialog"
          onClick={(event) => setAnchor(event.currentTarget)}
        >
          {text}
        </ButtonBase>
      </Tooltip>
      <Popover
        open={anchor !== null}
        anchorEl={anchor}
        onClose={() => setAnchor(null)}
        anchorOrigin={{ vertical: "bottom", horizontal: "left" }}
        slotProps={{ paper: { role: "dialog", "aria-label": "Request" } }}
      >
        <Text>
          <code>{text}</code>
          <CopyButton text={text} name="request" />
        </Text>
      </Popover>
    </>
  );
}

interface ResultsBarProps {
  /** The condition builder is shown. */
  building: boolean;
  onBuild(building: boolean): void;
}

/** Names the search, and says what the service is asked for. */
export function ResultsBar({ building, onBuild }: ResultsBarProps) {
  const file = useSearch((state) => state.file);
  const isUnsaved = useUnsaved();
  return (
    <Bar>
      <Tooltip title={building ? "Hide the conditions" : "Show the conditions"}>
        <IconButton aria-expanded={building} onClick={() => onBuild(!building)}>
          <SlidersHorizontalIcon />
        </IconButton>
      </Tooltip>
      {file && <strong title={file.name}>{file.name}</strong>}
      {isUnsaved && <Tag tone="carried">Changed</Tag>}
      <ColumnsMenu />
      <RequestText />
    </Bar>
  );
}
