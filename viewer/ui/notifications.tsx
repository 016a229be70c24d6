/*
 * Draws the notifications that the store holds, each with the buttons its fields call for. Which
 * one is expanded is a single id in the store, so opening the details of one closes those of
 * another. Buttons and the timer only dispatch; a notification goes once the store drops it from
 * the list.
 */
import { CheckCircleIcon, InfoIcon, WarningCircleIcon, WarningIcon, XIcon } from "@phosphor-icons/react";
import { useEffect } from "react";
import {
  clearNotification,
  collapseNotification,
  expandNotification,
  type Notification,
  notification,
} from "#viewer/store";
import { Button, IconButton } from "./buttons.tsx";
import { useDispatch, useIntl, useSelector } from "./context.ts";
import { Spinner } from "./status.tsx";

/** Milliseconds for which a notification that needs no answer shows. */
const displayTime = 5000;

const icons = {
  success: <CheckCircleIcon />,
  info: <InfoIcon />,
  progress: <Spinner />,
  warning: <WarningIcon />,
  error: <WarningCircleIcon />,
};

export function Notifications() {
  // Renamed because the state field holds an id, while the imported `expandNotification` creates
  // the action.
  const { notifications, expandNotification: expanded } = useSelector(notification.select);
  return (
    <div className="qv-ny-notifications">
      {notifications.map((shown) => (
        <NotificationView key={shown.id} {...shown} isExpanded={shown.id === expanded} />
      ))}
    </div>
  );
}

function NotificationView(props: Notification & { isExpanded: boolean }) {
  const { id, status, message, details, contentObjectUrl, cancelOpAction, cancelOpCountdown, isExpanded } =
    props;
  const intl = useIntl();
  const dispatch = useDispatch();
  // A result with a file to fetch or an operation to cancel stays until someone acts, as its link
  // or button would vanish with it.
  const isTransient = (status === "success" || status === "info") && !cancelOpAction && !contentObjectUrl;
  useEffect(() => {
    if (!isTransient) return;
    // Other renders leave the timer alone, since it depends on `id` and `isTransient`. If
    // "progress" turns into "success", the 5 seconds start at that change.
    const timer = setTimeout(() => dispatch(clearNotification({ id })), displayTime);
    return () => clearTimeout(timer);
  }, [dispatch, id, isTransient]);
  // Errors interrupt a screen reader, the rest wait their turn. A countdown of 0 still shows as
  // "(0)", as only undefined hides it.
  return (
    <div
      className={`qv-ny-notification qv-ny-notification-${status}`}
      role={status === "error" ? "alert" : "status"}
    >
      {icons[status]}
      <div className="qv-ny-notification-text">
        {message}
        {isExpanded && <p>{details}</p>}
      </div>
      {details && (
        <Button
          primary={false}
          onClick={() => dispatch(isExpanded ? collapseNotification() : expandNotification({ id }))}
        >
          {intl.formatMessage(isExpanded ? "Notification.hideDetails" : "Notification.showDetails")}
        </Button>
      )}
      {contentObjectUrl?.startsWith("blob:") && (
        <a href={contentObjectUrl} download>
          {intl.formatMessage("DownloadButton.download")}
        </a>
      )}
      {cancelOpAction && (
        <Button primary={false} onClick={() => dispatch(cancelOpAction)}>
          {intl.formatMessage("cancel")}
          {cancelOpCountdown !== undefined && ` (${cancelOpCountdown})`}
        </Button>
      )}
      <IconButton
        icon={<XIcon />}
        tooltip={intl.formatMessage("close")}
        onClick={() => dispatch(clearNotification({ id }))}
      />
    </div>
  );
}
