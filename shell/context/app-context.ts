import { create } from "zustand";
import { type AppConfig, defaultConfig } from "#shell/config";
import { buildSetting, readSetting } from "#shell/settings";

export interface Category {
  name: string;
  base_type_system_name: string;
}

/** The state that every screen may read: where the platform is, who is signed in, how calls are recorded. */
export interface AppContext {
  baseUrl: string;
  /** Content storage, a service with a host of its own. */
  cssUrl: string;
  cssVersion: "v2" | "v3";
  quarrowUrl: string;
  tenantId: string;
  organizationId: string;
  applicationId: string;
  token: string;
  userId: string;
  config: AppConfig;
  debug: boolean;
  useProxy: boolean;
  /** An organisation is known, so its administration service can be asked. */
  admin: boolean;
  tenantAdmin: boolean;
  applicationAdmin: boolean;
  cmsCategories: Category[];
  searchVersion: 1 | 2;
  auditVersion: 1 | 2;
  /** Most records that the API Drawer keeps; 0 keeps all. */
  limitNr: number;
  /** Milliseconds that every call waits before it starts. */
  pause: number;
  saveOutput: boolean;
  onlyActionAPI: boolean;
  jsonSimple: boolean;
  /** Frames every control whose request is running. */
  showBorder: boolean;
  secretKey: string;
}

/** The host of a sister service: its label in front of the platform's host. */
export const serviceHost = (label: string, baseUrl: string): string => baseUrl.replace("//", `//${label}.`);

function initialContext(): AppContext {
  const baseUrl = readSetting("REACT_APP_BASE_URL", "lib-appbaseurl", "");
  const organizationId = readSetting("REACT_APP_ORGANIZATION_ID", "lib-apporgid", "");
  return {
    baseUrl,
    cssUrl: serviceHost("css", baseUrl),
    cssVersion: "v3",
    quarrowUrl: serviceHost("quarrow", baseUrl),
    tenantId: readSetting("REACT_APP_TENANT_ID", "lib-apptenantid", ""),
    organizationId,
    applicationId: readSetting("REACT_APP_APPLICATION_ID", "lib-appappid", ""),
    token: "",
    userId: "",
    config: defaultConfig,
    debug: false,
    useProxy: true,
    admin: organizationId !== "",
    tenantAdmin: false,
    applicationAdmin: false,
    cmsCategories: [],
    searchVersion: 2,
    auditVersion: 2,
    limitNr: Number.parseInt(buildSetting("REACT_APP_CALL_NUMBER"), 10) || 30,
    pause: 0,
    saveOutput: true,
    onlyActionAPI: false,
    jsonSimple: false,
    showBorder: true,
    secretKey: buildSetting("REACT_APP_PASSPHRASE"),
  };
}

/** In components: `const baseUrl = useAppContext((appCtx) => appCtx.baseUrl)`. */
export const useAppContext = create<AppContext>(initialContext);

/** Outside of components. */
export const appContext = (): AppContext => useAppContext.getState();

export const updateAppContext = (changes: Partial<AppContext>): void => useAppContext.setState(changes);
