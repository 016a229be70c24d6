import { appTitle } from "./app-title.ts";
import type { EditFlags, MenuEntry, MenuGroup } from "./runtime.ts";

export const applicationMenu = (toggleFindBar: () => void): MenuGroup[] => [
  { label: appTitle, submenu: [{ label: "Quit", accelerator: "Command+Q", role: "quit" }] },
  {
    label: "Edit",
    submenu: [
      { label: "Undo", accelerator: "CmdOrCtrl+Z", role: "undo" },
      { label: "Redo", accelerator: "Shift+CmdOrCtrl+Z", role: "redo" },
      { type: "separator" },
      { label: "Cut", accelerator: "CmdOrCtrl+X", role: "cut" },
      { label: "Copy", accelerator: "CmdOrCtrl+C", role: "copy" },
      { label: "Paste", accelerator: "CmdOrCtrl+V", role: "paste" },
      { label: "Select All", accelerator: "CmdOrCtrl+A", role: "selectAll" },
      { type: "separator" },
      { label: "Find", accelerator: "CmdOrCtrl+F", click: toggleFindBar },
    ],
  },
];

/** What the clicked element allows. */
export function editMenu(flags: EditFlags): MenuEntry[] {
  const entries: [boolean, MenuEntry][] = [
    [flags.canCut, { label: "Cut", role: "cut" }],
    [flags.canCopy, { label: "Copy", role: "copy" }],
    [flags.canPaste, { label: "Paste", role: "paste" }],
    [flags.canSelectAll, { label: "Select All", role: "selectAll" }],
  ];
  return entries.flatMap(([allowed, entry]) => (allowed ? [entry] : []));
}
