import { type CompanyNetwork, readCompanyProxy } from "./company-proxy.ts";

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
  network: CompanyNetwork;
  /** What was wrong with the values, in words for the developer. */
  problems: string[];
}

/** macOS itself listens on 5000. */
export const defaultPort = (platform: NodeJS.Platform): number => (platform === "darwin" ? 5013 : 5000);

const defaultCallbackPort = 22682;

interface Rule {
  expected: string;
  /** The value may hold a password, so it isn't shown. */
  isSecret?: true;
  accepts(value: string): boolean;
}

const oneOf = (...choices: string[]): Rule => ({
  expected: `one of ${choices.join(", ")}`,
  accepts: (value) => choices.includes(value),
});

const isAddress = (value: string): boolean => /^https?:\/\//.test(value) && URL.canParse(value);

const address: Rule = {
  expected: "an address with its scheme, such as https://example.com",
  accepts: isAddress,
};

const host = (example: string): Rule => ({
  expected: `a host without its scheme, such as ${example}`,
  accepts: (value) => /^[\w.*-]+(:\d+)?$/.test(value),
});

const companyProxy: Rule = {
  expected: "an address such as http://user:password@proxy.example.com:3128, with %23 for # and %2F for /",
  isSecret: true,
  accepts: (value) => readCompanyProxy(value) !== undefined,
};

/** The settings that have few values, or a form of their own. */
const rules: Record<string, Rule> = {
  REACT_APP_LOGIN_MODE: oneOf("popup", "redirect"),
  REACT_APP_STORAGE_MODE: oneOf("local", "session"),
  REACT_APP_SIMPLE_VERSION: oneOf("true", "false"),
  REACT_APP_USE_PROXY: oneOf("true", "false"),
  REACT_APP_IGNORE_SUB_CONFIG: oneOf("true", "false"),
  REACT_APP_DEBUG: oneOf("true", "false"),
  CONSOLE: oneOf("true", "false"),
  REACT_APP_PERSPECTIVE: oneOf(
    ...["library", "process", "case", "capture", "communications", "notification", "forms"],
    ...["view", "retention", "signature", "bir", "admin", "debug"],
  ),
  REACT_APP_CALL_NUMBER: { expected: "a whole number", accepts: (value) => /^\d+$/.test(value) },
  REACT_APP_COMMS_ALLOWED: {
    expected: "content types, separated by commas",
    accepts: (value) => value.split(",").every((type) => /^\s*[^\s/]+\/[^\s/]+/.test(type)),
  },
  REACT_APP_SIGN_URLS: {
    expected: "region=address, separated by blanks",
    accepts: (value) =>
      value
        .trim()
        .split(/\s+/)
        .every((entry) => isAddress(entry.replace(/^[^=]+=/, ""))),
  },
  REACT_APP_BASE_URL: address,
  REACT_APP_PLATFORM_DOMAIN: address,
  REACT_APP_API_URL: address,
  REACT_APP_PARENT_ORIGIN: address,
  REACT_APP_QVCONNECT_URL: address,
  REACT_APP_QVCONNECT_REDIRECT: address,
  REACT_APP_ORGANIZATION_REDIRECT: address,
  REACT_APP_VARO_REST_URL: address,
  REACT_APP_DEV_URL: address,
  REACT_APP_UPDATE_URL: address,
  UPDATE_URL: address,
  REACT_APP_PROGRAM_CSS_HOST: host("css.example.com"),
  SIGN_HOST_PATTERN: host("*.sign.example.com"),
  // Other programs know these in small letters, too.
  HTTPS_PROXY: companyProxy,
  https_proxy: companyProxy,
  HTTP_PROXY: companyProxy,
  http_proxy: companyProxy,
};

/** `defaults` hold for what isn't given or can't be used. An empty value counts as not given. */
export function readEnvironment(
  given: Record<string, string | undefined>,
  platform: NodeJS.Platform,
  defaults: Record<string, string> = {},
): HostEnvironment {
  const problems: string[] = [];
  const usable = Object.fromEntries(
    Object.entries(given).filter((entry): entry is [string, string] => {
      const [name, value = ""] = entry;
      if (value.trim() === "") return false;
      const rule = rules[name];
      if (!rule || rule.accepts(value)) return true;
      const found = rule.isSecret ? "can't be used: it" : `is "${value}", but`;
      problems.push(`${name} ${found} must be ${rule.expected}. Using the default.`);
      return false;
    }),
  );
  const variables: Record<string, string> = { ...defaults, ...usable };

  function port(name: string, fallback: number, lowest = 0): number {
    const text = variables[name];
    if (!text) return fallback;
    const value = Number(text);
    if (Number.isInteger(value) && value >= lowest && value < 65536) return value;
    problems.push(`${name} is "${text}", which is not a port number. Using ${fallback}.`);
    return fallback;
  }

  // Sign-ins come back to an address that names the port, so the system can't choose one.
  const callbackPort = port("QVCONNECT_PORT", defaultCallbackPort, 1);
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
      Object.entries({ ...redirects, ...variables }).filter(([name]) => name.startsWith("REACT_APP_")),
    ),
    network: {
      httpsProxy: readCompanyProxy(variables.https_proxy ?? variables.HTTPS_PROXY),
      httpProxy: readCompanyProxy(variables.http_proxy ?? variables.HTTP_PROXY),
      noProxy: (variables.no_proxy ?? variables.NO_PROXY ?? "").split(/[\s,]+/).filter(Boolean),
    },
    problems,
  };
}
