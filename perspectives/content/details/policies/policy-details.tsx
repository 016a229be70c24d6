import { styled } from "@mui/material";
import type { ReactNode } from "react";
import { localTime } from "#base/date";
import { NameValueRow } from "#shell/widgets";
import type { Policy } from "./policy.ts";

const Columns = styled("div")({
  containerType: "inline-size",
  "& > div": { display: "grid", gridTemplateColumns: "repeat(2, minmax(0, 1fr))", columnGap: 24 },
  "@container (width < 480px)": { "& > div": { gridTemplateColumns: "minmax(0, 1fr)" } },
});

/** Values stand in one column, as wide as the longest of the names needs. */
export const nameWidth = 120;

/** The day of a moment where the user is. A day alone stays as it is. */
const dayOf = (time: string): string =>
  (time.includes("T") ? localTime(time) : time).slice(0, "2025-07-31".length);

type Row = [name: string, value: ReactNode];

const Rows = ({ rows }: { rows: readonly Row[] }) => (
  <div>
    {rows.map(([name, value]) => (
      <NameValueRow key={name} inName={name} inValue={value} inMinWidth={nameWidth} />
    ))}
  </div>
);

/** What a retention policy or a hold says. */
export function PolicyDetails({ inObject: policy }: { inObject: Policy }) {
  const { title, enabled, disabledDate, suspendDate, suspendComment, mandate, scopeNotes, delayEnforcement } =
    policy;
  const left: Row[] = [
    ["Title", `${title} (${enabled ? "enabled" : "disabled"})`],
    ["Description", policy.description],
  ];
  if (!enabled) left.push(["Disabled from", dayOf(disabledDate) || "n/a"]);
  if (suspendDate) left.push(["Comment", suspendComment], ["Suspended on", dayOf(suspendDate)]);
  const right: Row[] = [];
  if (mandate) right.push(["Mandate", mandate]);
  if (scopeNotes) right.push(["Scope", scopeNotes]);
  if (delayEnforcement > 0)
    right.push(["Delay enforcement", `${delayEnforcement} ${delayEnforcement === 1 ? "day" : "days"}`]);
  return (
    <Columns>
      <div>
        <Rows rows={left} />
        <Rows rows={right} />
      </div>
    </Columns>
  );
}
