/** The host's settings, read once at its start from the environment. */
export interface HostEnvironment {
  /** Port of the local server. */
  port: number;
  /** Port on which sign-ins with a fixed redirect address come back. */
  callbackPort: number;
  isDesktopHost: boolean;
  ignoreSubConfig: boolean;
  debug: boolean;
  useProxy: boolean;
  /** Where proxied calls go that name no address. */
  baseUrl: string;
  /** Opens the developer tools of every window. */
  openConsole: boolean;
  updateUrl: string;
  /** Host of the pages on which documents are signed; "*" stands for any text. */
  signHostPattern: string;
  /** The settings that the page reads at its start: all variables that begin with REACT_APP_. */
  pageSettings: Record<string, string>;
  /** What was wrong with the values, in words for the developer. */
  problems: string[];
}

/** macOS itself listens on 5000. */
export const defaultPort = (platform: NodeJS.Platform): number => (platform === "darwin" ? 5013 : 5000);

const defaultCallbackPort = 22682;

export function readEnvironment(
  variables: Record<string, string | undefined>,
  platform: NodeJS.Platform,
): HostEnvironment {
  const problems: string[] = [];

  function port(name: string, fallback: number): number {
    const text = variables[name];
    if (!text) return fallback;
    const value = Number(text);
    if (Number.isInteger(value) && value >= 0 && value < 65536) return value;
    problems.push(`${name} is "${text}", which is not a port number. Using ${fallback}.`);
    return fallback;
  }

  const callbackPort = port("QVCONNECT_PORT", defaultCallbackPort);
  // The page's own defaults name the default port.
  const redirects = callbackPort !== defaultCallbackPort && {
    REACT_APP_ORGANIZATION_REDIRECT: `http://localhost:${callbackPort}/login/oauth2/code`,
    REACT_APP_QVCONNECT_REDIRECT: `http://localhost:${callbackPort}/kzr-cli/auth-callback`,
  };
  return {
    port: port("PORT", defaultPort(platform)),
    callbackPort,
    isDesktopHost: variables.ELECTRON === "true",
    ignoreSubConfig: variables.REACT_APP_IGNORE_SUB_CONFIG === "true",
    debug: variables.REACT_APP_DEBUG === "true",
    useProxy: variables.REACT_APP_USE_PROXY !== "false",
    baseUrl: variables.REACT_APP_BASE_URL ?? "",
    openConsole: variables.CONSOLE === "true",
    updateUrl: variables.UPDATE_URL ?? "",
    signHostPattern: variables.SIGN_HOST_PATTERN ?? "*.sign.kzr.example",
    pageSettings: Object.fromEntries(
      Object.entries({ ...redirects, ...variables }).filter(
        (entry): entry is [string, string] => entry[0].startsWith("REACT_APP_") && entry[1] !== undefined,
      ),
    ),
    problems,
  };
}
