/*
 * Styles a div that scrolls overflowing content and puts it in the tab order, though a caller's
 * own tabIndex wins because the props are spread last.
 */
import { styled } from "@mui/material";
import type { ComponentProps } from "react";

const Area = styled("div")(({ theme }) => ({
  overflow: "auto",
  "@media print": { overflow: "visible" },
  "&:focus-visible": { outline: `2px solid ${theme.vars.palette.here}`, outlineOffset: -2 },
}));

/** Scrolls its content, also by keyboard. */
export const ScrollArea = (props: ComponentProps<typeof Area>) => <Area tabIndex={0} {...props} />;
