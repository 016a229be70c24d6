import { Button, styled } from "@mui/material";
import type { Icon } from "@phosphor-icons/react";
import { tokens } from "#shell/theme";

const Middle = styled("div")(({ theme }) => ({
  position: "absolute",
  inset: `${tokens.height.listHead}px 0 0`,
  display: "flex",
  flexDirection: "column",
  alignItems: "center",
  justifyContent: "center",
  padding: 16,
  textAlign: "center",
  color: theme.vars.palette.soft,
  "& h2": { ...theme.typography.h2, color: theme.vars.palette.ink, margin: "8px 0 2px" },
  "& p": { margin: 0, overflowWrap: "anywhere" },
  "& .MuiButton-root": { marginTop: 12 },
  "&[role=alert] > svg": { color: theme.vars.palette.failed },
}));

interface ListMessageProps {
  icon: Icon;
  title: string;
  text?: string;
  failed?: boolean;
  action?: { label: string; icon: Icon; run(): unknown };
}

/** What stands in place of the rows: why there are none, and what to do about it. */
export function ListMessage({ icon: MessageIcon, title, text, failed = false, action }: ListMessageProps) {
  return (
    <Middle role={failed ? "alert" : "status"}>
      <MessageIcon size={24} />
      <h2>{title}</h2>
      {text && <p>{text}</p>}
      {action && (
        <Button startIcon={<action.icon size={16} />} onClick={() => action.run()}>
          {action.label}
        </Button>
      )}
    </Middle>
  );
}
