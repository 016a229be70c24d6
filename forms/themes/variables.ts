/*
 * Turns a palette into the complete map of CSS variables for a theme, and builds the fallback
 * values once, when the module loads. themeVariables assigns colors to names, lets states spell
 * out the variants for hover, active and disabled, and takes the pictures from iconTheme. The
 * fallback starts from the same map in classic colors and then replaces or empties some values.
 * Because that happens during loading, iconTheme, a constant, must stay declared above
 * fallbackTheme; the functions may stand anywhere.
 */
import { iconVariables } from "./icons.ts";
import { classicPalette, type Palette } from "./palettes.ts";

/** Theme variable name to CSS value. An empty value counts as none. */
export type ThemeRecord = Record<string, string>;

/** Every theme variable, with its value in the colors of a palette. */
export function themeVariables(palette: Palette): ThemeRecord {
  // These keys define which theme variables exist: fallbackTheme takes its names from here, so a
  // new variable belongs in this object even if its value is empty. Each call builds a new object,
  // which lets ThemeManager merge a host's values into one theme without touching another. The
  // spreads and the plain entries share one namespace, where a later entry silently replaces an
  // earlier one of the same name. So check, before adding a name by hand, that no call of states
  // already produces it with a suffix.
  return {
    "--kzr-action-bar-on": palette.pressed,
    "--kzr-font-family": "OrvessaSans, Helvetica, Tahoma, Arial, sans-serif",

    "--kzr-list-box-shadow": palette.shadow,
    "--kzr-list-alternate-background-color": palette.raised,
    "--kzr-list-background-color": palette.surface,
    "--kzr-list-background-color-active": palette.pressed,
    "--kzr-list-background-color-hover": palette.hover,
    "--kzr-list-background-color-selected": palette.selected,
    "--kzr-list-content-background-color": "transparent",
    "--kzr-list-color": palette.text,
    "--kzr-list-color-selected": palette.text,
    "--kzr-list-color-active": palette.text,
    "--kzr-list-label-color": palette.label,
    "--kzr-list-border-color": palette.line,
    "--kzr-list-border-color-selected": palette.accent,

    "--kzr-container-box-shadow-color": "",
    "--kzr-container-content-background-color": palette.surface,
    "--kzr-container-title-background-color": "transparent",
    "--kzr-container-header-background-color": palette.raised,
    "--kzr-container-header-color": palette.text,
    "--kzr-container-header-font-size": "16px",
    "--kzr-container-border-color": palette.line,
    "--kzr-container-border-color-hover": palette.edge,

    "--kzr-input-background-color": "transparent",
    "--kzr-input-label-color": palette.label,
    "--kzr-input-label-font-size": "12px",
    "--kzr-input-entry-background-color": palette.field,
    "--kzr-input-entry-background-color-disabled": palette.disabledField,
    "--kzr-input-entry-font-size": "14px",
    "--kzr-input-entry-color": palette.text,
    "--kzr-input-entry-color-disabled": palette.disabled,
    "--kzr-input-entry-color-read-only": palette.text,
    "--kzr-input-entry-border-color": palette.line,
    "--kzr-input-entry-border-block-end-color": palette.edge,
    "--kzr-input-entry-border-color-focus": palette.accent,
    "--kzr-input-entry-border-color-disabled": palette.line,
    "--kzr-input-entry-background-color-hover": palette.hover,
    "--kzr-input-entry-border-color-hover": palette.edge,
    "--kzr-input-entry-border-color-focus-hover": palette.accentHover,
    "--kzr-input-entry-error-background-color": palette.errorField,
    "--kzr-input-entry-error-border-color": palette.error,
    "--kzr-input-entry-error-border-block-end-color": palette.error,
    "--kzr-input-entry-error-border-color-focus": palette.error,

    "--kzr-file-upload-border-color": palette.edge,
    "--kzr-file-upload-background-color": palette.raised,
    "--kzr-file-upload-info-color": palette.label,
    "--kzr-focus-frame-border-color": palette.accent,
    "--kzr-focus-frame-shadow-color": palette.surface,
    "--kzr-separator-border-color": palette.line,

    "--kzr-button-font-size": "14px",
    "--kzr-button-small-font-size": "12px",
    "--kzr-button-large-font-size": "16px",
    "--kzr-button-border-radius": "16px",
    ...states(
      "--kzr-button-primary-color",
      palette.onAccent,
      palette.onAccent,
      palette.onAccent,
      palette.disabled,
    ),
    ...states(
      "--kzr-button-primary-border-color",
      palette.accent,
      palette.accentHover,
      palette.accentPressed,
      palette.line,
    ),
    ...states(
      "--kzr-button-primary-background-color",
      palette.accent,
      palette.accentHover,
      palette.accentPressed,
      palette.disabledField,
    ),
    ...states(
      "--kzr-button-secondary-color",
      palette.accent,
      palette.accentHover,
      palette.accentPressed,
      palette.disabled,
    ),
    ...states(
      "--kzr-button-secondary-border-color",
      palette.accent,
      palette.accentHover,
      palette.accentPressed,
      palette.line,
    ),
    ...states(
      "--kzr-button-secondary-background-color",
      palette.surface,
      palette.hover,
      palette.pressed,
      palette.disabledField,
    ),
    ...states("--kzr-button-subtle-color", palette.text, palette.text, palette.text, palette.disabled),
    ...states("--kzr-button-subtle-border-color", "transparent", "transparent", "transparent", "transparent"),
    ...states(
      "--kzr-button-subtle-background-color",
      "transparent",
      palette.hover,
      palette.pressed,
      "transparent",
    ),
    ...states(
      "--kzr-button-subtle-selected-color",
      palette.accent,
      palette.accentHover,
      palette.accentPressed,
    ),
    ...states("--kzr-button-subtle-selected-border-color", "transparent", "transparent", "transparent"),
    ...states(
      "--kzr-button-subtle-selected-background-color",
      palette.selected,
      palette.pressed,
      palette.pressed,
    ),

    "--kzr-scrollbar-track-color": "transparent",
    "--kzr-scrollbar-thumb-color": palette.edge,
    "--kzr-scrollbar-track-size": "16px",
    "--kzr-scrollbar-thumb-border-size": "6px",
    "--kzr-scrollbar-thumb-border-size-hover": "4px",

    "--kzr-error-background-color": palette.errorField,
    "--kzr-error-border-color": palette.error,
    "--kzr-error-color": palette.error,
    "--kzr-required-color": palette.error,

    "--kzr-toggle-switch-on-background-color": palette.accent,
    "--kzr-toggle-switch-off-background-color": palette.edge,
    "--kzr-toggle-switch-circle-background-color": palette.surface,
    "--kzr-toggle-switch-on-background-color-hover": palette.accentHover,
    "--kzr-toggle-switch-off-background-color-hover": palette.label,
    "--kzr-toggle-switch-on-background-color-active": palette.accentPressed,
    "--kzr-toggle-switch-off-background-color-active": palette.text,
    "--kzr-toggle-switch-on-background-color-disabled": palette.line,
    "--kzr-toggle-switch-off-background-color-disabled": palette.line,
    "--kzr-toggle-switch-on-circle-border-color": palette.surface,
    "--kzr-toggle-switch-on-circle-background-color-disabled": palette.disabledField,
    ...states(
      "--kzr-toggle-switch-on-border-color",
      palette.accent,
      palette.accentHover,
      palette.accentPressed,
      palette.line,
    ),
    ...states(
      "--kzr-toggle-switch-off-border-color",
      palette.edge,
      palette.label,
      palette.text,
      palette.line,
    ),
    "--kzr-toggle-switch-border-color-focus": palette.accent,

    ...states(
      "--kzr-checkbox-off-background-color",
      palette.field,
      palette.hover,
      palette.pressed,
      palette.disabledField,
    ),
    "--kzr-checkbox-background-color-read-only": palette.surface,
    ...states(
      "--kzr-checkbox-on-background-color",
      palette.accent,
      palette.accentHover,
      palette.accentPressed,
      palette.disabledField,
    ),
    "--kzr-checkbox-off-border-color": palette.edge,
    "--kzr-checkbox-on-border-color": palette.accent,
    "--kzr-checkbox-border-color-hover": palette.accentHover,
    "--kzr-checkbox-border-color-active": palette.accentPressed,
    "--kzr-checkbox-border-color-read-only": palette.edge,
    "--kzr-checkbox-border-color-disabled": palette.line,

    "--kzr-button-border-color": palette.edge,
    "--kzr-date-picker-box-shadow-color-focus": palette.surface,
    "--kzr-date-picker-separator-border-color": palette.line,
    "--kzr-disabled-color": palette.disabled,
    "--kzr-faceted-filtering-border-color": palette.line,
    "--kzr-faceted-filtering-count-background-color": palette.pressed,
    "--kzr-input-border-color": palette.edge,
    "--kzr-link-active-color": palette.accentPressed,
    "--kzr-link-hover-color": palette.accentHover,
    "--kzr-link-unvisited-color": palette.accent,
    "--kzr-link-visited-active-color": palette.visited,
    "--kzr-link-visited-color": palette.visited,
    "--kzr-link-visited-hover-color": palette.visited,
    "--kzr-selected-border-color": palette.accent,
    "--kzr-success-color": palette.success,
    "--kzr-tabs-selected-tab-bottom-border-color-active": palette.accentPressed,
    "--kzr-tabs-selected-tab-bottom-border-color-hover": palette.edge,
    "--kzr-tabs-selected-tab-bottom-border-color-selected": palette.accent,
    "--kzr-tooltip-background-color": palette.tooltip,
    "--kzr-tooltip-color": palette.onTooltip,
    "--kzr-warning-background-color": palette.warningField,
    "--kzr-warning-border-color": palette.warning,
    "--kzr-warning-color": palette.warning,

    ...iconTheme(palette),
  };
}

/** The variables that hold pictures. */
export const iconTheme = (palette: Palette): ThemeRecord =>
  Object.fromEntries(
    Object.entries(iconVariables(palette)).map(([name, image]) => [`--kzr-svg-${name}`, image]),
  );

/** The set of theme variables, with the values that hold where a theme gives none. */
export const fallbackTheme: Readonly<ThemeRecord> = createFallbackTheme();

/**
 * Returns a map with exactly the names of themeVariables, since the steps below only change values
 * and never add or remove a name. It works on its own fresh object, so the built-in classic theme
 * keeps its colors although both start from the same palette.
 */
function createFallbackTheme(): ThemeRecord {
  // The spread has to come first, or the classic colors would overwrite the values that follow.
  // Variants that aren't repeated here keep their derived value: the border of a switch that is
  // off gets new values for plain, hover and active, while its "-disabled" variant remains the
  // classic line color, "#d5d9e1".
  const theme: ThemeRecord = {
    ...themeVariables(classicPalette),
    "--kzr-action-bar-on": "lightgray",
    "--kzr-list-box-shadow": "0px 0px 5px 0px rgba(0, 0, 0, 0.7)",
    "--kzr-separator-border-color": "",
    "--kzr-error-color": "#df3324",
    "--kzr-required-color": "#df3324",
    // A page that uses the YELQ design system provides these.
    "--kzr-toggle-switch-off-border-color": "var(--yelq-control-toggle-background-neutral)",
    "--kzr-toggle-switch-off-border-color-hover": "var(--yelq-control-background-primary-hover)",
    "--kzr-toggle-switch-off-border-color-active": "var(--yelq-control-background-primary-selected-active)",
  };
  // Without these icons the sheets use the plain one, which a custom theme may have replaced.
  const optionalIcon = /^--kzr-svg-(chevron-(first|last)|(checkbox|radio).*-(hover|active|read-only))$/;
  // Runs after the overrides and goes by name, so a checkbox variable or a matching icon that is
  // later added to themeVariables is covered without a change here. Object.keys takes its list
  // before the loop starts, and assigning to existing keys doesn't alter it.
  for (const name of Object.keys(theme)) {
    // The prefix covers backgrounds and borders in all their states, but not the checkbox icons,
    // whose names start with "--kzr-svg-" and so go on to the pattern. There
    // "--kzr-svg-checkbox-on-hover" and "--kzr-svg-chevron-first" match and are emptied, while
    // "--kzr-svg-checkbox-on-disabled" and "--kzr-svg-chevron" keep their pictures. The pattern
    // has no global flag, so test keeps no position from one name to the next.
    if (name.startsWith("--kzr-checkbox-")) theme[name] = "#FFFFFF";
    else if (optionalIcon.test(name)) theme[name] = "";
  }
  // The emptied names stay in the map on purpose: deleting them would take them out of the set of
  // known variables, whereas an empty value only says that there is no fallback.
  return theme;
}

/** A variable and its variants, with the values in the order plain, hover, active, disabled. */
function states(name: string, ...values: string[]): ThemeRecord {
  // A value gets its suffix by position alone, so a state in the middle can't be left out; pass a
  // value such as "transparent" for it. More than four values would run past this list and produce
  // a name that ends in "undefined".
  const suffixes = ["", "-hover", "-active", "-disabled"];
  // Fewer values give fewer variables. With the classic palette, the three accents passed for
  // "--kzr-button-subtle-selected-color" become that name with "#2e3d98", its "-hover" with
  // "#25327e" and its "-active" with "#1c2662"; no "-disabled" variable is made, so none exists in
  // the fallback theme either.
  return Object.fromEntries(values.map((value, index) => [`${name}${suffixes[index]}`, value]));
}
