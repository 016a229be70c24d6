/*
 * Holds the fixed data on which the menu, the hotkeys, the manager and the drag handle rely: the
 * width of each viewport and its texts, icon, digit and command. The names are derived from the
 * width table, so a new viewport starts there, and the type checker then asks for its entry in the
 * second table.
 */
import phone from "@phosphor-icons/core/regular/device-mobile.svg?raw";
import tablet from "@phosphor-icons/core/regular/device-tablet.svg?raw";
import devices from "@phosphor-icons/core/regular/devices.svg?raw";
import monitor from "@phosphor-icons/core/regular/monitor.svg?raw";

/** In pixels, in the order of the menu and of cycling. */
export const ViewportWidthTable = {
  mobile: 320,
  tablet: 768,
  desktop: 1024,
  largeDesktop: 1440,
  ultraWide: 1920,
  responsive: "100%",
} as const;

export type ViewportName = keyof typeof ViewportWidthTable;

/**
 * Object.keys returns these names in the order written and types them as plain strings, hence the
 * cast. Moving an entry in the table therefore moves its button and its turn in cycling.
 */
export const viewportNames = Object.keys(ViewportWidthTable) as ViewportName[];

/** The texts are translation keys. */
interface ViewportInfo {
  label: string;
  /** For the toolbar. */
  shortLabel: string;
  description: string;
  /**
   * SVG source, which is written into the page as markup.
   */
  icon: string;
  /** Chooses the viewport together with Ctrl. */
  digit: string;
  /**
   * The editor event that applies the viewport. It can't be derived from the name: "largeDesktop"
   * has "responsive-large".
   */
  command: string;
}

export const viewports: Record<ViewportName, ViewportInfo> = {
  mobile: {
    label: "Mobile",
    shortLabel: "Mobile",
    description: "Smartphone view",
    icon: phone,
    digit: "1",
    command: "responsive-mobile",
  },
  tablet: {
    label: "Tablet",
    shortLabel: "Tablet",
    description: "Tablet view",
    icon: tablet,
    digit: "2",
    command: "responsive-tablet",
  },
  desktop: {
    label: "Desktop",
    shortLabel: "Desktop",
    description: "Standard desktop",
    icon: monitor,
    digit: "3",
    command: "responsive-desktop",
  },
  largeDesktop: {
    label: "Large Desktop",
    shortLabel: "Large",
    description: "Large desktop view",
    icon: monitor,
    digit: "4",
    command: "responsive-large",
  },
  ultraWide: {
    label: "Ultra Wide",
    shortLabel: "Ultra",
    description: "Ultra wide screen",
    icon: monitor,
    digit: "5",
    command: "responsive-ultra",
  },
  responsive: {
    label: "Responsive",
    shortLabel: "Fluid",
    description: "Fluid width",
    icon: devices,
    digit: "0",
    command: "responsive-fluid",
  },
};

/** Nothing for the fluid viewport. */
export function fixedWidthOf(name: ViewportName): number | undefined {
  // Ruling out "responsive" also rules out the "100%" entry, so what is left is a number for the
  // type checker as well.
  return name === "responsive" ? undefined : ViewportWidthTable[name];
}
