/** What the host answers to GET /electron. */
export interface HostSettings {
  electron: boolean;
  ignoreSubConfig: boolean;
  debug: boolean;
  useProxy: boolean;
  /** Text of the file app.config.json beside the installation; "" without one. */
  customConfig: string;
}

export type AppMessage = "consoleOpen" | "tempStart" | "tempStop";

export interface FindRequest {
  action: "search" | "next" | "prev" | "close";
  searchString: string;
}

/** What the host tells single pages, by channel. */
export interface HostMessages {
  appError: string;
  appLogs: string;
  curResult: number;
  totalResult: number;
}

type Listener<T> = (event: unknown, value: T) => void;

/** The page global through which a page of the desktop app reaches its host. A plain browser lacks it. */
export interface DesktopBridge {
  getError(listener: Listener<string>): void;
  getLogPath(listener: Listener<string>): void;
  /** Number of the current match; 0 when there is none. */
  setCurResult(listener: Listener<number>): void;
  /** Number of matches; -1 when no search is active. */
  setTotalResult(listener: Listener<number>): void;
  invoke(channel: "appMessage", message: AppMessage): Promise<void>;
  invoke(channel: "searchInPage", request: FindRequest): Promise<void>;
}

declare global {
  interface Window {
    DesktopBridge?: DesktopBridge;
  }
}
