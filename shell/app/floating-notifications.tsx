import { styled } from "@mui/material";
import { NotificationBar } from "#shell/frame";

const Corner = styled("div")({ position: "fixed", left: 8, bottom: 0, width: "calc(100% - 8px)" });

/** The notification bar of a page without an API Drawer. */
export const FloatingNotifications = () => (
  <Corner>
    <NotificationBar />
  </Corner>
);
