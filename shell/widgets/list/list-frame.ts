import { styled } from "@mui/material";
import { tokens } from "#shell/theme";

const { height } = tokens;

const shownFunnel = { width: 20, margin: 0 };

/** The look of a list and its states. */
export const ListFrame = styled("section")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  flex: 1,
  minWidth: 0,
  minHeight: 0,
  height: "100%",
  // On a phone the details leave less room than the toolbar needs.
  overflow: "clip",
  background: theme.vars.palette.surface,
  // The columns fit, unless the user has chosen them. Row actions that slide in from the right would show a scroll bar for
  // a moment.
  "& .rows": { position: "relative", flex: 1, minHeight: 0, overflow: "hidden auto" },
  "& .rows[data-wide]": { overflowX: "auto" },
  "& table": { width: "100%", tableLayout: "fixed", borderCollapse: "separate", borderSpacing: 0 },
  "& th, & td": {
    height: height.listRow,
    padding: "0 8px",
    textAlign: "left",
    whiteSpace: "nowrap",
    overflow: "hidden",
    textOverflow: "ellipsis",
    borderBottom: `1px solid ${theme.vars.palette.line}`,
  },
  // The first cell of a row. In development, the style library reports each `:first-child` as an error.
  "& .rows :is(th, td):not(* + *)": { paddingLeft: 12 },
  "& .numeric": { textAlign: "right" },
  // A name beside its icon, which stays at the left of a Hebrew one.
  "& td > bdi": {
    display: "inline-block",
    maxWidth: "calc(100% - 24px)",
    overflow: "hidden",
    textOverflow: "ellipsis",
    verticalAlign: "bottom",
  },
  "& .bare": { padding: 0 },
  "& thead": { position: "sticky", top: 0, zIndex: 2 },
  "& thead :is(th, td)": {
    height: height.listHead,
    ...theme.typography.button,
    color: theme.vars.palette.soft,
    background: theme.vars.palette.sunken,
    borderTop: `1px solid ${theme.vars.palette.line}`,
  },
  "& .head": { display: "flex", alignItems: "center", gap: 4 },
  "& th.numeric .head": { flexDirection: "row-reverse" },
  // Browsers leave the text of a button out of a copied table, unless it can be selected.
  "& th .label": { font: "inherit", gap: 4, minWidth: 0, userSelect: "text" },
  "& th .text": { overflow: "hidden", textOverflow: "ellipsis" },
  "& th button.label:hover": { color: theme.vars.palette.ink },
  // The hidden filter button takes no width. A finger can't hover over the head, so there it always shows.
  "& .funnel": { width: 0, height: 20, margin: "0 -2px", overflow: "hidden" },
  "& th:hover .funnel, & .funnel:focus-visible, & .funnel[data-filtered=true]": shownFunnel,
  "@media (hover: none)": { "& .funnel": shownFunnel },
  "& .funnel[data-filtered=true]": { color: theme.vars.palette.here },
  "& tbody tr": {
    scrollMarginTop: height.listHead,
    position: "relative",
    outline: "none",
    cursor: "default",
  },
  "& td": { color: theme.vars.palette.soft },
  "& td.name": { color: theme.vars.palette.ink },
  // While the rows scroll sideways, the names stay.
  "& :where([data-wide]) .name": { position: "sticky", left: 0, zIndex: 1 },
  "& :where([data-wide]) td.name": { background: theme.vars.palette.surface },
  "& tr[data-active=true] td": { background: theme.vars.palette.hover },
  "& tr[aria-selected=true] td": { background: theme.vars.palette.ground },
  "& tr[aria-selected=true] td.name": { fontWeight: 600 },
  "&:focus-within tr[aria-selected=true] td": { background: theme.vars.palette.hereSoft },
  "& tr[aria-selected=true] td:first-of-type": {
    boxShadow: `inset 3px 0 ${theme.vars.palette.here}`,
  },
  "& tbody tr:focus-visible": { outline: `2px solid ${theme.vars.palette.here}`, outlineOffset: -2 },
  "& tr.details td": { whiteSpace: "normal", padding: "8px 12px" },
  // The columns have the widths of the screen, and paper is narrower.
  "@media print": {
    // What follows a page break has no room in a flexible box, and would lie under the footer.
    display: "block",
    "& table": { tableLayout: "auto" },
    "& thead": { position: "static" },
    // Browsers repeat the heads on each page, but not what their buttons say.
    "& .head": { display: "none" },
    "& th::before": { content: "attr(aria-label)" },
    "& tr": { breakInside: "avoid" },
    "& th, & td": { width: "auto !important", whiteSpace: "normal" },
    "& td > bdi": { display: "inline" },
  },
  "& .spoken": tokens.spoken,
  "& .moving": { top: height.listHead },
}));
