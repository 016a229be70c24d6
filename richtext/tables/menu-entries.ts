/*
 * Builds the table's context menu as a tree of plain objects: groups hold submenus, which hold
 * entries or further submenus. The order of the helpers' arguments is the order in the menu.
 * Entries do no work themselves; a click reports the entry's action name to the one callback
 * passed in. Icons are either characters or SVG markup, imported as text so that a badge can be
 * spliced into it.
 */
import deleteColumnIcon from "@phosphor-icons/core/regular/columns.svg?raw";
import copyIcon from "@phosphor-icons/core/regular/copy.svg?raw";
import deleteRowIcon from "@phosphor-icons/core/regular/rows.svg?raw";
import deleteTableIcon from "@phosphor-icons/core/regular/table.svg?raw";
import { modKey } from "#base/keys";
import type { ContextMenuItem } from "#richtext/ui";
import type { TableAction } from "./actions.ts";

/** The groups of the table menu. Their hotkey texts are only shown. */
export function createMenuGroups(
  t: (key: string) => string,
  onAction: (action: TableAction) => void,
): ContextMenuItem[] {
  const group = (groupTitle: string, ...subMenu: ContextMenuItem[]): ContextMenuItem => ({
    type: "group",
    groupTitle,
    subMenu,
  });
  // Has no `onClick`, so choosing it reports nothing. The helper also serves the deeper level:
  // Merge Cells is a submenu within Cell Operations.
  const submenu = (title: string, icon: string, ...subMenu: ContextMenuItem[]) => ({ title, icon, subMenu });
  // Only the first "Ctrl" of the hotkey is replaced, by what `modKey` returns at build time. If
  // that is "⌘", "Ctrl+Shift+↑" becomes "⌘+Shift+↑", while "Alt+Shift+←" stays as it is.
  const entry = (
    title: string,
    action: TableAction,
    hotkey: string,
    icon: string,
    variant?: ContextMenuItem["variant"],
  ): ContextMenuItem => ({
    ...{ title, action, icon, variant },
    hotkey: hotkey.replace("Ctrl", modKey()),
    // The callback learns nothing but the action, so it has to know the table or cell concerned by
    // other means.
    onClick: () => onAction(action),
  });

  // Titles are translated during this call, so a change of language needs a new menu. The variant
  // `danger` marks entries that delete, `warning` those that clear.
  return [
    group(
      t("Insert"),
      submenu(
        t("Add Row"),
        "➕",
        entry(t("Add Row Above"), "add-row-above", "Ctrl+Shift+↑", "↑"),
        entry(t("Add Row Below"), "add-row-below", "Ctrl+Shift+↓", "↓"),
      ),
      submenu(
        t("Add Column"),
        "➕",
        entry(t("Add Column Left"), "add-col-left", "Ctrl+Shift+←", "←"),
        entry(t("Add Column Right"), "add-col-right", "Ctrl+Shift+→", "→"),
      ),
      submenu(
        t("Insert Cell"),
        "➕",
        entry(t("Insert Cell Left"), "insert-cell-left", "Alt+Shift+←", "←"),
        entry(t("Insert Cell Right"), "insert-cell-right", "Alt+Shift+→", "→"),
        entry(t("Insert Cell Above"), "insert-cell-top", "Alt+Shift+↑", "↑"),
        entry(t("Insert Cell Below"), "insert-cell-bottom", "Alt+Shift+↓", "↓"),
      ),
    ),
    group(
      t("Delete"),
      submenu(
        t("Delete Elements"),
        "🗑️",
        entry(t("Delete Row"), "delete-row", "Delete", withMinusSign(deleteRowIcon), "danger"),
        entry(t("Delete Column"), "delete-col", "Backspace", withMinusSign(deleteColumnIcon), "danger"),
        entry(t("Clear Cell"), "clear-cell", "Ctrl+Shift+Backspace", "🧹", "warning"),
        entry(t("Delete Cell"), "delete-cell", "Delete", "🗑️", "danger"),
        entry(t("Delete Table"), "delete-table", "Ctrl+Delete", withMinusSign(deleteTableIcon), "danger"),
      ),
    ),
    group(
      t("Table Operations"),
      submenu(
        t("Clipboard Operations"),
        "📋",
        entry(t("Copy Table"), "copy-table", "Ctrl+C", copyIcon),
        entry(t("Copy Cell"), "copy-cell", "Alt+Shift+C", "📋"),
        entry(t("Cut Cell"), "cut-cell", "Ctrl+X", "✂️"),
        entry(t("Paste Cell"), "paste-cell", "Ctrl+V", "📋"),
      ),
      submenu(
        t("Cell Operations"),
        "🔗",
        submenu(
          t("Merge Cells"),
          "🟰",
          entry(t("Merge Horizontally"), "merge-cells-horizontal", "Ctrl+Shift+Z", "↔"),
          entry(t("Merge Vertically"), "merge-cells-vertical", "Ctrl+Shift+V", "↕"),
        ),
        submenu(
          t("Split Cell"),
          "✂️",
          entry(t("Split Horizontally"), "split-cell-horizontal", "Alt+Shift+H", "⇹"),
          entry(t("Split Vertically"), "split-cell-vertical", "Alt+Shift+V", "⇳"),
        ),
      ),
    ),
    group(
      t("Selection"),
      submenu(
        t("Select Elements"),
        "☑️",
        entry(t("Select All"), "select-all", "Ctrl+A", "☑️"),
        entry(t("Select Row"), "select-row", "Ctrl+Shift+R", "➡️"),
        entry(t("Select Column"), "select-column", "Alt+Shift+Col", "⬇️"),
      ),
    ),
    group(
      t("Table Management"),
      submenu(
        t("Format"),
        "🎨",
        entry(t("Format Cell"), "format-cell", "Ctrl+F", "🎨"),
        entry(t("Table Properties"), "table-properties", "Ctrl+Shift+P", "⚙️"),
      ),
      submenu(
        t("Table Tools"),
        "🔧",
        entry(t("Sort Table"), "sort-table", "Ctrl+S", "📈"),
        entry(t("Resize Columns"), "resize-columns", "Ctrl+R", "📏"),
        entry(t("Auto Fit"), "auto-fit", "Ctrl+Shift+A", "🔧"),
      ),
      submenu(
        t("Data"),
        "📊",
        submenu(
          t("Import/Export"),
          "📊",
          entry(t("Export Table"), "export-table", "Ctrl+E", "📤", "success"),
          entry(t("Import Table"), "import-table", "Ctrl+I", "📥", "success"),
        ),
        entry(t("Edit Lazy Table"), "edit-lazy-table", "Ctrl+L", "🔄", "success"),
        entry(t("Fill Table"), "fill-table", "Ctrl+F", "📥", "success"),
        entry(t("Clear Table"), "clear-table", "Ctrl+Shift+Delete", "🧹", "warning"),
      ),
    ),
  ];
}

/** Draws a badge into the bottom right corner of a 256 × 256 icon. */
function withMinusSign(icon: string): string {
  // The circle spans 128 to 256 on both axes, so it touches the right and bottom edges. The bar
  // runs from 156 to 228 across and from 180 to 204 down, which centers it on the circle. Its fill
  // is a custom property of the page, which reaches the icon only as inline markup, not as an
  // image.
  const badge = '<circle cx="192" cy="192" r="64"/><path d="M156 180h72v24h-72z" fill="var(--rt-surface)"/>';
  // SVG paints later elements on top, so the badge goes right before the closing tag. Only the
  // first such tag is replaced, and text without one comes back unchanged.
  return icon.replace("</svg>", `${badge}</svg>`);
}
