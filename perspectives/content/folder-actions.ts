import type { FolderAction } from "./actions/index.ts";

/** What brings something new into the open folder. The first is the screen's main button, the others its menu. */
export const folderActions: readonly FolderAction[] = [];
