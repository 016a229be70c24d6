import type { AppMessage, FindRequest, HostMessages } from "#shell/desktop";
import type { WindowOptions, WindowRule } from "./window-policy.ts";

/**
 * What the app needs of a desktop. Two programs provide it: the web-view runtime of installed apps, and an
 * installed browser that shows its windows without any frame of its own.
 */
export interface DesktopRuntime {
  readonly platform: NodeJS.Platform;
  /**
   * Waits until windows can be opened, and says whether this is the first start. A later one hands its command
   * line to the first and has to end.
   */
  start(commandLine: string[], events: DesktopEvents): Promise<boolean>;
  /** Opens a window and waits for its page. Nothing if the window was closed meanwhile. */
  openWindow(url: string, windowOptions: WindowOptions, parent?: AppWindow): Promise<AppWindow | undefined>;
  focusedWindow(): AppWindow | undefined;
  /** False when the system keeps these keys for itself. */
  registerShortcut(keys: string, run: () => void): boolean;
  unregisterShortcuts(): void;
  openInSystemBrowser(url: string): void;
  quit(): void;
  /** Menus, find in page and notices. A browser has its own, so only the web-view runtime provides them. */
  readonly frame?: WindowFrame;
}

/** Once it has closed, it ignores all calls. */
export interface AppWindow {
  readonly id: number;
  /** Loads another page under the given title. */
  load(url: string, title: string): Promise<void>;
  maximize(): void;
  /** Brings the window to the front, also a minimised one. */
  focus(): void;
  close(): void;
  openDeveloperTools(): void;
  send<Channel extends keyof HostMessages>(channel: Channel, value: HostMessages[Channel]): void;
}

export interface WindowFrame {
  setMenu(menu: MenuGroup[]): void;
  showContextMenu(window: AppWindow, entries: MenuEntry[]): void;
  /** Starts or continues a search, whose results arrive as events. Returns its number. */
  find(window: AppWindow, text: string, options: { forward: boolean; isNew: boolean }): number;
  stopFinding(window: AppWindow): void;
  showNotice(notice: Notice): void;
  /** Ends the app, upon which a downloaded update is installed. */
  installUpdate(): void;
}

export interface MenuGroup {
  label: string;
  submenu: MenuEntry[];
}

export type MenuRole = "undo" | "redo" | "cut" | "copy" | "paste" | "selectAll" | "quit";

export type MenuEntry =
  | { type: "separator" }
  | { label: string; accelerator?: string; role: MenuRole }
  | { label: string; accelerator: string; click: () => void };

export interface Notice {
  title: string;
  body: string;
  buttons: string[];
  onBodyClick(): void;
  onButton(index: number): void;
}

export interface FindResult {
  requestId: number;
  activeMatchOrdinal?: number;
  matches?: number;
  selectionArea?: object;
}

export interface EditFlags {
  canCut: boolean;
  canCopy: boolean;
  canPaste: boolean;
  canSelectAll: boolean;
}

export type UpdateEvent =
  | { kind: "checking" | "none" }
  | { kind: "failed"; message: string }
  | { kind: "available" | "downloaded"; version: string };

/** What the runtime reports. */
export interface DesktopEvents {
  /** The rules by which `handleNewWindowHandler` decides. */
  readonly windowRules: readonly WindowRule[];
  /** Whether an address belongs to the app. */
  isOwnPage(url: string): boolean;
  /** A page wants to open an address. Returns the window's options, or undefined to deny it. */
  handleNewWindowHandler(url: string): WindowOptions | undefined;
  windowOpened(window: AppWindow): void;
  focusChanged(): void;
  windowClosed(window: AppWindow): void;
  allWindowsClosed(): void;
  /** The developer chose the app's icon while it ran without a window. */
  activated(): void;
  secondInstance(commandLine: string[]): void;
  linkOpened(url: string): void;
  /** `sender` is the address of the page that sent the message. */
  appMessage(window: AppWindow, sender: string, message: AppMessage): Promise<void>;
  searchInPage(window: AppWindow, sender: string, request: FindRequest): void;
  found(window: AppWindow, result: FindResult): void;
  contextMenuRequested(window: AppWindow, flags: EditFlags): void;
  updateChanged(event: UpdateEvent): void;
}
