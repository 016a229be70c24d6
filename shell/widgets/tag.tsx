/*
 * Renders a span whose tone picks its text and background colours from the theme's palette; the
 * tone itself is kept off the DOM element.
 */
import { styled } from "@mui/material";
import { tokens } from "#shell/theme";

/**
 * Each pair is the text colour, then the background, both as palette keys.
 */
const looks = {
  neutral: ["soft", "ground"],
  here: ["here", "hereSoft"],
  carried: ["ink", "carriedSoft"],
  done: ["done", "doneSoft"],
  failed: ["failed", "failedSoft"],
  warn: ["warn", "warnSoft"],
} as const;

/**
 * Follows the table, so a tone added there is accepted at once.
 */
export type TagTone = keyof typeof looks;

/** A small label, such as a version or a status. */
export const Tag = styled("span", { shouldForwardProp: (prop) => prop !== "tone" })<{ tone?: TagTone }>(
  ({ theme, tone = "neutral" }) => ({
    ...theme.typography.caption,
    display: "inline-flex",
    alignItems: "center",
    gap: 4,
    flex: "none",
    height: tokens.height.tag,
    padding: "0 7px",
    borderRadius: tokens.radius.tag,
    whiteSpace: "nowrap",
    color: theme.vars.palette[looks[tone][0]],
    background: theme.vars.palette[looks[tone][1]],
  }),
);
