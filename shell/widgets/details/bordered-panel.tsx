/*
 * Draws a framed section whose heading sits on the upper border and whose icon buttons hang over
 * the lower one. The panel works out whether it has a title and a footer, and hands both answers
 * to the frame as data attributes, which reserve the space, and as a class name. A click goes back
 * to the parent with the button and its index.
 */
import { Button, type ButtonProps, styled, Tooltip } from "@mui/material";
import type { Icon } from "@phosphor-icons/react";
import type { ReactNode } from "react";
import { tokens } from "#shell/theme";

/**
 * Heading and buttons stand out of the box, so the margins make room for them: the title rises
 * 10px (16 of padding less 26), and the buttons hang 13px below, within a margin of 14. Both have
 * the surface color as background, which hides the border behind them.
 */
const Frame = styled("section")(({ theme }) => ({
  position: "relative",
  padding: "16px 16px",
  border: `1px solid ${theme.vars.palette.rim}`,
  borderRadius: tokens.radius.panel,
  "&[data-title=true]": { marginTop: 10 },
  "&[data-foot=true]": { marginBottom: 14, paddingBottom: 24 },
  "& h3": {
    ...theme.typography.h3,
    display: "flex",
    alignItems: "center",
    gap: 8,
    width: "fit-content",
    // Its first line lies on the frame's edge, the others above the content.
    margin: "-26px -4px 6px",
    padding: "0 7px",
    background: theme.vars.palette.surface,
  },
  "& h3 svg": { flex: "none" },
  "& footer": { position: "absolute", bottom: -13, right: 14, display: "flex", gap: 8 },
  "& footer .MuiButton-root": {
    width: tokens.height.control,
    height: tokens.height.control - 2,
    padding: 0,
    backgroundColor: theme.vars.palette.surface,
  },
}));

export interface FooterButton {
  color: ButtonProps["color"];
  /**
   * Serves as tooltip, accessible name and React key, so it must be unique within a panel.
   */
  title: string;
  icon: Icon;
  /**
   * A disabled button fires no pointer events, so the tooltip is attached to a span around it.
   */
  disabled?: boolean;
}

interface BorderedPanelProps {
  icon?: Icon;
  title?: string;
  footerButtons?: readonly FooterButton[];
  /** Called with the button and its index. */
  outAction?(button: FooterButton, index: number): void;
  children: ReactNode;
}

/** Styles of hosts go by these names. */
function frameClass(hasTitle: boolean, hasFooter: boolean): string {
  if (hasTitle) return hasFooter ? "borderedMainContainer" : "borderedHeaderContainer";
  return hasFooter ? "borderedFooterContainer" : "borderedSimpleContainer";
}

/** A summary in a frame, with its title in the upper edge and its buttons in the lower. */
export function BorderedPanel({
  icon: TitleIcon,
  title,
  footerButtons = [],
  outAction,
  children,
}: BorderedPanelProps) {
  // An icon alone makes a heading, while an empty title without an icon makes none.
  const hasTitle = TitleIcon !== undefined || Boolean(title);
  const hasFooter = footerButtons.length > 0;
  return (
    <Frame className={frameClass(hasTitle, hasFooter)} data-title={hasTitle} data-foot={hasFooter}>
      {hasTitle && (
        <h3>
          {TitleIcon && <TitleIcon size={16} />}
          {title}
        </h3>
      )}
      {children}
      {hasFooter && (
        <footer>
          {footerButtons.map((button, index) => (
            <Tooltip key={button.title} title={button.title}>
              <span>
                <Button
                  color={button.color}
                  aria-label={button.title}
                  disabled={button.disabled === true}
                  onClick={() => outAction?.(button, index)}
                >
                  <button.icon size={16} />
                </Button>
              </span>
            </Tooltip>
          ))}
        </footer>
      )}
    </Frame>
  );
}
