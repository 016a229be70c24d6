/** Settings of the installation. The host writes those of its environment into the page; a build holds none. */
const defaults = {
  REACT_APP_BASE_URL: "",
  REACT_APP_TENANT_ID: "",
  REACT_APP_CLIENT_ID: "",
  REACT_APP_USE_PROXY: "true",
  REACT_APP_STORAGE_MODE: "local",
  REACT_APP_LOGIN_MODE: "popup",
  REACT_APP_CALL_NUMBER: "30",
  /** "true" leaves out the API Drawer and App Config. */
  REACT_APP_SIMPLE_VERSION: "false",
  REACT_APP_PERSPECTIVE: "library",
  REACT_APP_DEBUG: "false",
  REACT_APP_IGNORE_SUB_CONFIG: "false",
  REACT_APP_PASSPHRASE: "",
  REACT_APP_ORGANIZATION_ID: "",
  REACT_APP_APPLICATION_ID: "",
  REACT_APP_AUTH_HANDLER: "",
  REACT_APP_AUTH_NAME: "",
  REACT_APP_CONFIG_FILE: "lib_app_config_file",
  REACT_APP_UPDATE_URL: "https://forum.kzr.example/lumetry",
  REACT_APP_API_URL: "https://kzr.example/demo/exchange-token",
  REACT_APP_PARENT_ORIGIN: "http://localhost:5013",
  REACT_APP_COMMS_ALLOWED:
    "application/pdf,application/vnd.openxmlformats-officedocument.wordprocessingml.document,text/html,text/plain;charset=UTF-8",
  REACT_APP_ORGANIZATION_REDIRECT: "http://localhost:22682/login/oauth2/code",
  /** Where developers sign in who have yet to find their organization; empty takes the platform's base URL. */
  REACT_APP_QVCONNECT_URL: "",
  REACT_APP_QVCONNECT_CLIENT: "MIRN",
  REACT_APP_QVCONNECT_REDIRECT: "http://localhost:22682/kzr-cli/auth-callback",
  REACT_APP_VARO_REST_URL: "",
  REACT_APP_DEV_URL: "https://developer.kzr.example",
  REACT_APP_USERNAME: "",
  /** The platform's domain with its scheme. A region's address puts "<region>.api." in front of the domain. */
  REACT_APP_PLATFORM_DOMAIN: "https://kzr.example",
  /** Signature services by region, written as region=address and separated by blanks. */
  REACT_APP_SIGN_URLS: "",
  /** Host of the developer programme's content storage. */
  REACT_APP_PROGRAM_CSS_HOST: "",
};

export type InstallationSetting = keyof typeof defaults;

function fromHost(): Partial<Record<string, string>> {
  // Modules that only share code with the page, such as the migration engine, also load in Node.
  const element = globalThis.document?.getElementById("lumetry-settings");
  return element?.textContent ? JSON.parse(element.textContent) : {};
}

const given = fromHost();

export const installationSetting = (key: InstallationSetting): string => given[key] ?? defaults[key];
