import { styled } from "@mui/material";
import { CheckCircleIcon, InfoIcon, WarningCircleIcon } from "@phosphor-icons/react";
import { tokens } from "#shell/theme";

const looks = {
  failed: { icon: WarningCircleIcon, color: "failed", background: "failedSoft" },
  done: { icon: CheckCircleIcon, color: "done", background: "doneSoft" },
  here: { icon: InfoIcon, color: "here", background: "hereSoft" },
} as const;

const Box = styled("div")<{ kind: keyof typeof looks }>(({ theme, kind }) => ({
  display: "flex",
  gap: 10,
  padding: "9px 14px",
  borderRadius: tokens.radius.panel,
  background: theme.vars.palette[looks[kind].background],
  overflowWrap: "anywhere",
  "& svg": { color: theme.vars.palette[looks[kind].color], flex: "none", marginTop: 1 },
  "& strong": theme.typography.h3,
  "& p": { margin: 0 },
}));

interface MessageProps {
  kind: keyof typeof looks;
  title: string;
  text?: string;
}

/** An inline message about the result of the last action. */
export function Message({ kind, title, text }: MessageProps) {
  const KindIcon = looks[kind].icon;
  return (
    <Box kind={kind} role={kind === "failed" ? "alert" : "status"}>
      <KindIcon size={18} weight="fill" />
      <div>
        <strong>{title}</strong>
        {text && <p>{text}</p>}
      </div>
    </Box>
  );
}
