import { styled } from "@mui/material";
import { tokens } from "#shell/theme";
import type { Parameter } from "./draft.ts";
import { Note } from "./response-view.tsx";

const List = styled("dl")(({ theme }) => ({
  display: "grid",
  gridTemplateColumns: "fit-content(40%) minmax(0, 1fr)",
  gap: "4px 16px",
  margin: 0,
  padding: "0 4px",
  fontFamily: tokens.font.code,
  fontSize: tokens.type.code.size,
  lineHeight: `${tokens.type.code.line}px`,
  userSelect: "text",
  "& dt": { color: theme.vars.palette.soft },
  "& dd": { margin: 0, overflowWrap: "anywhere" },
}));

/** A read-only list of names and values. */
export function ValueList({ rows, none }: { rows: readonly Parameter[]; none: string }) {
  if (rows.length === 0) return <Note>{none}</Note>;
  return (
    <List>
      {rows.map(({ name, value }, index) => [
        // biome-ignore lint/suspicious/noArrayIndexKey: names may repeat, and the rows never move
        <dt key={`name${index}`}>{name}:</dt>,
        // biome-ignore lint/suspicious/noArrayIndexKey: as above
        <dd key={`value${index}`}>{value}</dd>,
      ])}
    </List>
  );
}
