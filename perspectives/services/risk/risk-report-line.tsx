import { Box, Typography } from "@mui/material";
import { Tag } from "#shell/widgets";
import type { ReportLine } from "./risk-report.ts";

const colors = new Map([
  ["positive", "done"],
  ["low", "done"],
  ["medium", "warn"],
  ["negative", "failed"],
  ["high", "failed"],
]);

/** The lines of a risk report, or the findings of a scan. */
export const RiskReport = ({ name, lines }: { name: string; lines: readonly (ReportLine | string)[] }) => (
  <Box component="section" aria-label={name} sx={{ display: "grid", gap: 1, justifyItems: "start" }}>
    {lines.map((line, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: lines can repeat, and have no state.
      <RiskReportLine key={index} line={line} />
    ))}
  </Box>
);

function RiskReportLine({ line }: { line: ReportLine | string }) {
  const { label, main = "", suffix = "" }: Partial<ReportLine> = typeof line === "string" ? {} : line;
  if (main.includes("--------") && !main.includes("---------")) {
    return (
      <Typography variant="caption" component="h4" sx={{ mt: 2, color: "soft" }}>
        {main.replaceAll("--------", "")}
      </Typography>
    );
  }
  if (main.includes("========")) return <Tag sx={{ mt: 3, mb: 1 }}>{main.replaceAll("=", "")}</Tag>;
  return (
    <Box
      sx={{
        // The whole row takes part in a selection that ends beside its text.
        justifySelf: "stretch",
        fontSize: "10pt",
        whiteSpace: "pre-wrap",
        overflowWrap: "anywhere",
        userSelect: "text",
        color: colors.get(suffix.toLowerCase()),
      }}
    >
      {label && <b>{label}: </b>}
      {typeof line === "string" ? line : main}
    </Box>
  );
}
