import { useEffect } from "react";
import { type PerspectiveProps, type Screens, setUrlLoaded, TabScreen } from "#shell/perspective";

const screens: Screens = {
  notification_jobs: () => import("./job-status.tsx"),
  notification_email: () => import("./email-sender.tsx"),
  notification_fax: () => import("./fax-sender.tsx"),
};

/** Sends e-mail and fax. No link leads here. */
export default function NotificationPerspective({ value }: PerspectiveProps) {
  useEffect(() => {
    console.log("Notification perspective loaded");
    setUrlLoaded();
  }, []);
  return <TabScreen perspective="notification" screens={screens} value={value} />;
}
