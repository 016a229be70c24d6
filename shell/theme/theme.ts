import { createTheme } from "@mui/material/styles";
import type {} from "@mui/material/themeCssVarsAugmentation";
import { forcedColors } from "#base/palette";
import { color, figure, font, forcedFrame, height, motion, radius, shadow, type } from "./tokens.ts";

type Colors = typeof color & { figure: typeof figure };

declare module "@mui/material/styles" {
  interface Palette extends Colors {}
  interface PaletteOptions extends Colors {}
}

const text = (name: keyof typeof type) => ({
  fontSize: type[name].size,
  lineHeight: `${type[name].line}px`,
  fontWeight: type[name].weight,
});

/** Horizontal padding of a tab, so that the bar doesn't clip the focus ring. */
const tabSide = 4;

const focusRing = { outline: `2px solid ${color.here}`, outlineOffset: 2 };

/** The one theme of the main UI. Its colors are published as variables such as --lum-palette-ground. */
export const theme = createTheme({
  cssVariables: { cssVarPrefix: "lum" },
  palette: {
    ...color,
    figure,
    primary: { main: color.here, dark: color.hereOver, contrastText: color.onHere },
    error: { main: color.failed, dark: color.failedOver, contrastText: color.onHere },
    warning: { main: color.warn },
    success: { main: color.done },
    info: { main: color.here },
    background: { default: color.ground, paper: color.surface },
    text: { primary: color.ink, secondary: color.soft, disabled: color.off },
    divider: color.line,
  },
  shape: { borderRadius: radius.control },
  spacing: 4,
  typography: {
    fontFamily: font.text,
    h1: text("page"),
    h2: text("title"),
    h3: text("strong"),
    body1: text("body"),
    body2: text("body"),
    caption: text("small"),
    overline: { ...text("group"), textTransform: "none", letterSpacing: 0 },
    button: { ...text("action"), textTransform: "none" },
  },
  transitions: { duration: { shortest: 120, shorter: 120, short: 120, standard: 180, complex: 180 } },
  components: {
    MuiCssBaseline: {
      styleOverrides: {
        "html, body, #root": { height: "100%" },
        // A swipe past the edge of a table or a diagram doesn't leave the page.
        html: { overscrollBehaviorX: "none" },
        body: { ...text("body"), fontVariantNumeric: "tabular-nums", overflow: "hidden" },
        "code, pre, .code": {
          fontFamily: font.code,
          fontSize: type.code.size,
          lineHeight: `${type.code.line}px`,
        },
        // What people write runs as its first letter does, so that a name keeps its order and is cut off at its end.
        ":where(h1, h2, td, dd, .name, .MuiChip-label, input, textarea)": { unicodeBidi: "plaintext" },
        ":where(.name, input, textarea)": { textAlign: "left" },
        // On paper nothing scrolls but a scan. Browsers shrink a page to its widest table, but not to what is clipped.
        "@media print": {
          "body, :has(table), main, main :has(dl, fieldset, h2, p, pre):not(pxw-image-widget *)": {
            height: "auto !important",
            overflow: "visible !important",
          },
          ":has(+ .printed-text)": { display: "none !important" },
          ".printed-text, :has(> .printed-text)": { height: "auto !important" },
          ".printed-text": { overflowWrap: "anywhere", whiteSpace: "pre-wrap" },
        },
        "@media (forced-colors: active)": {
          ...forcedColors,
          // An icon with a color of its own would keep it, on whichever background.
          svg: { color: "inherit !important" },
          'svg[fill^="var("]': { fill: "currentColor" },
          ".MuiAutocomplete-paper": forcedFrame,
          "h1:focus-visible": { outlineOffset: "1px !important" },
          // The whole field has a frame then, and buttons inside.
          ".MuiOutlinedInput-input:focus-visible": { outline: "none !important" },
          ".MuiOutlinedInput-root:has(> .MuiOutlinedInput-input:focus-visible)":
            forcedColors[":focus-visible"],
          // A tooltip's place stays for a moment after its text.
          ".MuiTooltip-popper": { outline: "none !important" },
          ".MuiAutocomplete-option.Mui-focused": forcedColors[":focus-visible"],
        },
        "@media (prefers-reduced-motion: reduce)": {
          "*, *::before, *::after": {
            animationDuration: "0s !important",
            transitionDuration: "0s !important",
          },
        },
      },
    },
    MuiButtonBase: {
      defaultProps: { disableRipple: true },
      styleOverrides: { root: { "&:focus-visible": focusRing } },
    },
    MuiButton: {
      defaultProps: { variant: "outlined", disableElevation: true, color: "inherit" },
      styleOverrides: {
        root: {
          height: height.control,
          minWidth: 0,
          padding: "0 12px",
          whiteSpace: "nowrap",
          transition: `background-color ${motion.quick}`,
          "& .MuiButton-startIcon": { marginLeft: -2, marginRight: 6 },
          "& .MuiButton-startIcon > svg": { fontSize: 16 },
        },
        outlined: {
          backgroundColor: color.surface,
          "&:not(.Mui-disabled)": { borderColor: color.rim },
          "&:hover": { backgroundColor: color.hover },
        },
        text: { "&:hover": { backgroundColor: color.hover } },
        contained: {
          ...forcedFrame,
          "&.Mui-disabled": {
            color: "var(--variant-containedColor)",
            backgroundColor: "var(--variant-containedBg)",
            opacity: 0.45,
          },
          "&.MuiButton-loading": { color: "transparent", opacity: 0.75 },
          "& .MuiButton-loadingIndicator": { color: "var(--variant-containedColor)" },
        },
      },
    },
    MuiIconButton: {
      styleOverrides: {
        root: {
          width: height.iconButton,
          height: height.iconButton,
          padding: 0,
          fontSize: 16,
          borderRadius: radius.control,
          color: color.soft,
          "&:hover": { backgroundColor: color.hover, color: color.ink },
          "&[aria-disabled=true]": { color: color.off, backgroundColor: "transparent", cursor: "default" },
        },
        sizeSmall: { width: height.iconButtonSmall, height: height.iconButtonSmall },
      },
    },
    MuiTooltip: {
      // It lies over the next row, whose clicks it would take.
      defaultProps: { enterDelay: 400, enterNextDelay: 100, disableInteractive: true },
      styleOverrides: {
        tooltip: {
          ...text("small"),
          ...forcedFrame,
          backgroundColor: color.strip,
          color: color.stripText,
          maxWidth: 360,
        },
      },
    },
    MuiOutlinedInput: {
      styleOverrides: {
        root: {
          backgroundColor: color.surface,
          minHeight: height.controlInForm,
          "& .MuiOutlinedInput-notchedOutline": { borderColor: color.edge },
          "&.Mui-focused": { boxShadow: `0 0 0 3px ${color.hereSoft}` },
        },
        input: { height: 20, padding: "6px 10px" },
        multiline: { padding: 0 },
      },
    },
    MuiInputBase: { styleOverrides: { input: { "&::placeholder": { color: color.faint, opacity: 1 } } } },
    MuiFormHelperText: { styleOverrides: { root: { ...text("small"), marginLeft: 0, marginTop: 2 } } },
    // Texts have fixed sizes, so icons mustn't grow with the browser's font size either.
    MuiSvgIcon: { styleOverrides: { fontSizeSmall: { fontSize: 20 }, fontSizeMedium: { fontSize: 24 } } },
    MuiCheckbox: { styleOverrides: { root: { padding: 4, color: color.edge } } },
    // The boxes line up with the fields above them.
    MuiFormControlLabel: {
      styleOverrides: {
        root: { "&:where(:has(> .MuiCheckbox-root, > .MuiRadio-root))": { marginLeft: -7 } },
      },
    },
    MuiRadio: { styleOverrides: { root: { padding: 4, color: color.edge } } },
    MuiMenu: {
      styleOverrides: { paper: { boxShadow: shadow.dialog, borderRadius: radius.panel, marginTop: 4 } },
    },
    MuiMenuItem: {
      styleOverrides: {
        root: {
          ...text("body"),
          minHeight: height.menuItem,
          padding: "4px 12px",
          gap: 8,
          "&.Mui-selected": { backgroundColor: color.hereSoft },
          // The menu would clip overflowing content.
          "&:focus-visible": { outlineOffset: -2 },
        },
      },
    },
    MuiDialog: {
      styleOverrides: { paper: { borderRadius: radius.dialog, boxShadow: shadow.dialog } },
    },
    MuiDialogTitle: { styleOverrides: { root: { ...text("title"), padding: "16px 24px 8px" } } },
    MuiDialogContent: { styleOverrides: { root: { padding: "8px 24px" } } },
    MuiDialogActions: { styleOverrides: { root: { padding: "12px 24px 16px" } } },
    MuiTabs: {
      styleOverrides: {
        root: { minHeight: 32, margin: `0 ${-tabSide}px` },
        indicator: {
          height: 2,
          boxSizing: "border-box",
          padding: `0 ${tabSide}px`,
          backgroundClip: "content-box",
        },
      },
    },
    MuiTab: {
      styleOverrides: {
        root: {
          ...text("action"),
          minHeight: 32,
          minWidth: 0,
          padding: `6px ${tabSide}px`,
          marginRight: 20 - 2 * tabSide,
          color: color.soft,
          "&:focus-visible": { outlineOffset: -2 },
          "&.Mui-selected": { color: color.ink },
        },
      },
    },
    MuiSwitch: {
      styleOverrides: {
        // What it holds is cut off at its edges.
        root: {
          width: 32,
          height: 18,
          padding: 0,
          "&:has(.Mui-focusVisible)": { ...focusRing, borderRadius: 9 },
        },
        switchBase: {
          padding: 2,
          "&.Mui-checked": {
            transform: "translateX(14px)",
            color: color.onHere,
            "& + .MuiSwitch-track": { backgroundColor: color.here, opacity: 1 },
          },
        },
        thumb: { width: 14, height: 14, boxShadow: "none" },
        track: { borderRadius: 9, backgroundColor: color.edge, opacity: 1 },
      },
    },
    MuiToggleButtonGroup: {
      styleOverrides: { root: { width: "100%" } },
    },
    MuiToggleButton: {
      styleOverrides: {
        root: {
          ...text("action"),
          flex: 1,
          height: height.control,
          padding: 0,
          textTransform: "none",
          borderColor: color.edge,
          color: color.ink,
          "&.Mui-selected": { backgroundColor: color.hereSoft, color: color.here },
          "&.Mui-selected:hover": { backgroundColor: color.hereSoft },
        },
      },
    },
  },
});
