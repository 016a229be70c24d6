import { Button, Skeleton, styled } from "@mui/material";
import { WarningCircleIcon } from "@phosphor-icons/react";
import type { LoadState } from "#base/load";
import { tokens } from "#shell/theme";

const Alert = styled("div")(({ theme }) => ({
  display: "flex",
  alignItems: "center",
  gridColumn: "1 / -1",
  gap: 8,
  margin: "8px 0",
  color: theme.vars.palette.failed,
  "& span": { flex: "0 1 auto", minWidth: 0, overflowWrap: "anywhere" },
  "& svg, & button": { flex: "none" },
}));

interface LoadStatusProps {
  load: LoadState<unknown> & { reload(): unknown };
  /** What is loaded, as it stands after "The": "ACLs". */
  name: string;
  /** Shows a placeholder until there is data. */
  skeleton?: boolean;
}

/** Says why a load failed and offers to try again. Draws nothing once the data is there. */
export function LoadStatus({ load, name, skeleton = false }: LoadStatusProps) {
  if (load.status === "failed") {
    return (
      <Alert role="alert">
        <WarningCircleIcon size={16} />
        <span>
          The {name} could not be loaded. {load.reason}
        </span>
        <Button onClick={load.reload}>Try again</Button>
      </Alert>
    );
  }
  if (!skeleton || load.data !== undefined) return null;
  return (
    <Skeleton
      role="progressbar"
      aria-label={`Loading the ${name}`}
      height={tokens.height.listRow}
      width="60%"
    />
  );
}
