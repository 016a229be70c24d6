import { styled } from "@mui/material";
import type { ReactNode } from "react";

const Row = styled("div")(({ theme }) => ({
  display: "flex",
  gap: 12,
  padding: "2px 0",
  "& b": { flex: "none", fontWeight: 600, color: theme.vars.palette.soft },
  "& span": {
    minWidth: 0,
    overflowWrap: "anywhere",
    whiteSpace: "pre-line",
    textAlign: "left",
    unicodeBidi: "plaintext",
    userSelect: "text",
  },
  // A link, which has a direction of its own.
  "& button": { textAlign: "left", unicodeBidi: "plaintext" },
}));

const Line = styled("hr")(({ theme }) => ({
  border: 0,
  borderTop: `1px solid ${theme.vars.palette.line}`,
  margin: "5px 0",
}));

/** As a row's name, draws a divider. */
export const divider = "----------------";

interface NameValueRowProps {
  inName: string;
  inValue?: ReactNode;
  /** Minimum width of the name, so that values align. */
  inMinWidth?: number;
}

/** A row "Name: value". */
export function NameValueRow({ inName, inValue, inMinWidth = 0 }: NameValueRowProps) {
  if (inName === divider) return <Line />;
  return (
    <Row>
      <b style={{ minWidth: inMinWidth }}>{inName}:</b>
      <span>{inValue}</span>
    </Row>
  );
}

interface NameValueRowsProps {
  rows: readonly (readonly [name: string, value: ReactNode])[];
  /** Replaces the usual width, for longer names. */
  inMinWidth?: number;
}

/** Minimum width of the names, so that the values of most panels stand in the same column. */
export const nameWidth = 96;

/** Values under these names are written exactly as the service has them. */
const serviceNames = /\b(ID|UUID|Key|Type)$/;

/** Rows whose values align. Those with the value "" are left out. */
export const NameValueRows = ({ rows, inMinWidth = nameWidth }: NameValueRowsProps) =>
  rows
    .filter(([, value]) => value !== "")
    .map(([name, value]) => (
      <NameValueRow
        key={name}
        inName={name}
        inValue={serviceNames.test(name) ? <code>{value}</code> : value}
        inMinWidth={inMinWidth}
      />
    ));

interface PropertyRowsProps {
  /** Values by their labels. */
  values: Readonly<Record<string, string>>;
  inMinWidth?: number;
}

/** A row for each value that isn't empty. */
export const PropertyRows = ({ values, inMinWidth }: PropertyRowsProps) => (
  <NameValueRows rows={Object.entries(values)} inMinWidth={inMinWidth} />
);
