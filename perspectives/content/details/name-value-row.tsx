import { styled } from "@mui/material";
import type { ReactNode } from "react";
import { tokens } from "#shell/theme";

/** Stands for a line between rows. */
export const dividerName = "----------------";

const Row = styled("div")({
  display: "flex",
  gap: 8,
  padding: "2px 0",
  "& dt": { flex: "none" },
  "& dd": { margin: 0, minWidth: 0, overflowWrap: "anywhere" },
});

const Divider = styled("hr")(({ theme }) => ({
  margin: "8px 0",
  border: 0,
  borderTop: `1px solid ${theme.vars.palette.line}`,
}));

interface NameValueRowProps {
  inName: string;
  inValue: ReactNode;
  /** Pixels. */
  inMinWidth?: number;
}

/** One pair of a list of details: the name bold with a colon, then the value. */
export function NameValueRow({ inName, inValue, inMinWidth = 0 }: NameValueRowProps) {
  if (inName === dividerName) return <Divider />;
  return (
    <Row>
      <dt style={{ minWidth: inMinWidth, fontWeight: tokens.type.strong.weight }}>{inName}:</dt>
      <dd>{inValue}</dd>
    </Row>
  );
}
