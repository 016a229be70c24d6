/** Window options as the web-view runtime names them. A browser ignores those that it doesn't have. */
export interface WindowOptions {
  title?: string;
  width?: number;
  height?: number;
  x?: number;
  y?: number;
  minHeight?: number;
  useContentSize?: boolean;
  center?: boolean;
  frame?: boolean;
  resizable?: boolean;
  closable?: boolean;
  fullscreenable?: boolean;
  alwaysOnTop?: boolean;
  autoHideMenuBar?: boolean;
  titleBarStyle?: "hidden";
  titleBarOverlay?: boolean;
  /** Whether pages of the app may send messages to the host from here. */
  hasBridge: boolean;
}

export interface WindowRule {
  matches: RegExp;
  log: string;
  /** Without it no window opens, and the address goes to the system's browser. */
  windowOptions?: WindowOptions;
}

const signIn: WindowOptions = {
  titleBarStyle: "hidden",
  titleBarOverlay: true,
  fullscreenable: false,
  resizable: true,
  alwaysOnTop: false,
  closable: true,
  autoHideMenuBar: true,
  center: true,
  useContentSize: true,
  minHeight: 800,
  hasBridge: false,
};

/** How the windows open that pages of `origin` ask for. The first rule that matches an address decides. */
export function windowRules(origin: string, signHostPattern: string, title: string): WindowRule[] {
  const ownPage = `^${origin}(?=[/?#]|$)`;
  return [
    {
      matches: new RegExp(`${ownPage}.*orgSelect`),
      log: "Organization selection URL detected, will open in a popup window",
      windowOptions: {
        ...signIn,
        titleBarStyle: undefined,
        titleBarOverlay: undefined,
        frame: true,
        title: "Organization browser",
      },
    },
    {
      matches: new RegExp(ownPage),
      log: "Localhost URL detected, will open in a new window",
      windowOptions: {
        width: 1600,
        height: 1000,
        frame: true,
        fullscreenable: true,
        closable: true,
        autoHideMenuBar: true,
        title,
        hasBridge: true,
      },
    },
    {
      matches: /^https?:\/\/[^?]*\/oauth2\//,
      log: "Authentication URL detected, will open in a new window",
      windowOptions: signIn,
    },
    {
      matches: new RegExp(`^https?://${hostPattern(signHostPattern)}(?=[/?#]|$)`),
      log: "Signature URL detected, will open in a new window",
      windowOptions: signIn,
    },
    {
      // The app writes such a page itself, for example to print it, or shows a document that may be anybody's.
      matches: new RegExp(`^(about:blank$|blob:${origin}/)`),
      log: "Blank page or document requested, will open in a new window",
      windowOptions: { width: 1000, height: 800, autoHideMenuBar: true, hasBridge: false },
    },
    { matches: /^/, log: "Should open in browser!" },
  ];
}

/** A host name in which "*" stands for any text. */
const hostPattern = (text: string): string =>
  text.replace(/[.+?^${}()|[\]\\]/g, "\\$&").replaceAll("*", "[^/?#@]*");

export const ruleFor = (rules: readonly WindowRule[], url: string): WindowRule | undefined =>
  rules.find((rule) => rule.matches.test(url));

/** Other schemes would start programs of this machine. */
export const isForSystemBrowser = (url: string): boolean => /^(https?|mailto):/i.test(url);
