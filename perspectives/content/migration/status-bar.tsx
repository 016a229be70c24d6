/*
 * Shows the latest message of the run, its progress once items have been found, and the switch for
 * manual refresh. The figures are counted anew from the items of the run at each render, and
 * nothing is kept here. The switch writes into the state of the run, and the Refresh button is
 * there only while it is on.
 */
import { Button, Checkbox, FormControlLabel, LinearProgress, styled } from "@mui/material";
import { WarningCircleIcon } from "@phosphor-icons/react";
import { writeDigits } from "#base/number";
import { changeState, refresh, useMigration } from "./migration-store.ts";

/**
 * `message` and `figure` are more than styling hooks: the benchmark finds the end of a run by
 * these class names and by the text in them. A normal message is cut off with an ellipsis, while
 * an error may wrap, so that it can be read in full.
 */
const Bar = styled("div")(({ theme }) => ({
  display: "flex",
  alignItems: "center",
  gap: 12,
  minHeight: 36,
  padding: "4px 12px",
  background: theme.vars.palette.sunken,
  borderBlock: `1px solid ${theme.vars.palette.line}`,
  whiteSpace: "nowrap",
  "& .message": { flex: 1, minWidth: 0, overflow: "hidden", textOverflow: "ellipsis" },
  "& [role=alert]": { display: "flex", gap: 6, whiteSpace: "normal", color: theme.vars.palette.failed },
  "& [role=alert] svg": { flex: "none", marginTop: 2 },
  "& .figure": { color: theme.vars.palette.soft, fontVariantNumeric: "tabular-nums" },
  "& .MuiLinearProgress-root": {
    width: 140,
    height: 4,
    borderRadius: 2,
    background: theme.vars.palette.line,
  },
  // It moves with each refresh, so a transition would never end.
  "& .MuiLinearProgress-bar": { transition: "none" },
  "& .MuiFormControlLabel-root": { margin: 0, gap: 2 },
}));

/**
 * Converts nothing, so `size` has to be in megabytes already. 3.14159 is cut to "3.14" before
 * `writeDigits` formats it.
 */
const megabytes = (size: number) => `${writeDigits(size.toFixed(2), { decimals: 2 })} MB`;

/** What the run does now, and how far it is. The total grows as folders are listed. */
export function StatusBar() {
  const { migration, status, isRunning } = useMigration();
  const { objectsArray, downloadSize, uploadSize, manualRefresh } = migration.state;
  const total = objectsArray.length;
  // An item that ended in "ERROR" isn't counted, so a run with failures stays below its total.
  const done = objectsArray.filter((item) => item.status === "CREATED").length;
  // Copying and listing count alike, so that folders whose content is still unknown keep the bar from its end.
  const listed = objectsArray.filter((item) => item.listed === "all").length;
  // Copying and listing fill half of the bar each: with 10 items, 6 created and 4 listed, the
  // value is (6 + 4) / 10 * 50 = 50. The check for `total > 0` also prevents a division by zero.
  // `aria-live` is off during a run, or a screen reader would read out each passing message.
  return (
    <Bar>
      {status?.isError ? (
        <span className="message" role="alert">
          <WarningCircleIcon size={16} />
          {status.message}
        </span>
      ) : (
        <span className="message" role="status" aria-live={isRunning ? "off" : "polite"}>
          {status?.message ?? "Copies everything in the source folder into a folder of another subscription."}
        </span>
      )}
      {total > 0 && (
        <>
          <LinearProgress
            variant="determinate"
            value={((done + listed) / total) * 50}
            aria-label="Progress"
          />
          <span className="figure">
            {done} done of {total} found · {megabytes(downloadSize)} read · {megabytes(uploadSize)} written
          </span>
        </>
      )}
      <FormControlLabel
        label="Manual refresh"
        control={
          <Checkbox
            size="small"
            checked={manualRefresh}
            onChange={(_, checked) => changeState({ manualRefresh: checked })}
          />
        }
      />
      {manualRefresh && <Button onClick={refresh}>Refresh</Button>}
    </Bar>
  );
}
