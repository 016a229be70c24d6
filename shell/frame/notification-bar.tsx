import { Button, IconButton, styled } from "@mui/material";
import { CheckCircleIcon, WarningCircleIcon, WarningIcon, XIcon } from "@phosphor-icons/react";
import { useEffect, useState } from "react";
import { createPortal } from "react-dom";
import { dismissNotification, type Severity, useNotification } from "#shell/context";
import { startSignIn } from "#shell/signin";
import { tokens } from "#shell/theme";
import { useFrontDialog } from "#shell/widgets";

/** Milliseconds that a success stays. One that offers something stays longer. */
const successDuration = { plain: 5000, withAction: 10000 };

const looks = {
  error: { icon: WarningCircleIcon, color: "failed", background: "failedSoft" },
  warning: { icon: WarningIcon, color: "warn", background: "warnSoft" },
  success: { icon: CheckCircleIcon, color: "done", background: "doneSoft" },
} as const satisfies Record<Severity, object>;

const Bar = styled("div")<{ severity: Severity }>(({ theme, severity }) => ({
  display: "flex",
  flex: "none",
  gap: 10,
  marginBottom: 8,
  "&.inDialog": { margin: "0 12px 12px" },
  "&.passing": {
    position: "absolute",
    left: 0,
    bottom: 0,
    zIndex: theme.zIndex.snackbar,
    // Leaves room for a perspective's overlay at the right, such as the transfer tray, but enough for the text.
    maxWidth: `max(50%, min(100%, 360px), 100% - ${tokens.width.dialogSmall + 20}px)`,
  },
  "&.passing.inDialog": { position: "fixed", left: 8, margin: "0 0 8px" },
  "@media print": { "&.passing": { display: "none" } },
  maxHeight: 240,
  padding: "9px 8px 9px 14px",
  borderRadius: tokens.radius.panel,
  background: theme.vars.palette[looks[severity].background],
  boxShadow: tokens.shadow.row,
  ...tokens.forcedFrame,
  "&:has(> .action)": { alignItems: "center" },
  "& > svg": { color: theme.vars.palette[looks[severity].color], flex: "none", marginTop: 1 },
  "& .text": { flex: 1, minWidth: 0, overflow: "auto", overflowWrap: "anywhere", userSelect: "text" },
  "& .text strong": theme.typography.h3,
  "& .text p": { margin: 0, color: theme.vars.palette.soft },
}));

/** The zero height of what a success lies in keeps the screen as it is. */
const Place = styled("div")({ position: "relative", flex: "none" });

/**
 * One notification at a time. Errors and warnings stay until they are closed, or the user goes on to another perspective or
 * cancels the dialog that shows them, and the screen or the dialog above makes room for them. They are as wide as that: who
 * sees only a part of an enlarged screen notices them from the button that failed. Successes disappear after a while, so
 * they lie over the screen: it would move twice for each.
 */
export function NotificationBar() {
  const notification = useNotification(({ current }) => current);
  const front = useFrontDialog();
  // What was there before a dialog opened isn't about that.
  const [origin, setOrigin] = useState({ notification, dialog: front });
  if (origin.notification !== notification) setOrigin({ notification, dialog: front });
  const dialog = front === origin.dialog ? front : undefined;
  useEffect(() => {
    if (notification?.severity !== "success") return;
    const duration = notification.action ? successDuration.withAction : successDuration.plain;
    const timer = setTimeout(dismissNotification, duration);
    return () => clearTimeout(timer);
  }, [notification]);
  if (!notification) return null;
  const { severity, text } = notification;
  const action =
    notification.action === "signIn" ? { label: "Sign in again", run: startSignIn } : notification.action;
  const SeverityIcon = looks[severity].icon;
  const separator = severity === "success" ? "\n" : "|";
  const [title, ...details] = text.split(separator).filter((line) => line !== "");
  const bar = (
    <Bar
      className={[dialog && "inDialog", severity === "success" && "passing"].filter(Boolean).join(" ")}
      severity={severity}
      role={severity === "success" ? "status" : "alert"}
    >
      <SeverityIcon size={18} weight="fill" />
      <div className="text">
        {details.length > 0 ? <strong>{title}</strong> : title}
        {details.map((line) => (
          <p key={line}>{line}</p>
        ))}
      </div>
      {action && (
        <Button
          className="action"
          size="small"
          onClick={() => {
            dismissNotification();
            action.run();
          }}
        >
          {action.label}
        </Button>
      )}
      <IconButton size="small" aria-label="Dismiss" onClick={dismissNotification}>
        <XIcon />
      </IconButton>
    </Bar>
  );
  return dialog ? createPortal(bar, dialog) : <Place>{bar}</Place>;
}
