import { create } from "zustand";
import { readRecord, readText } from "#base/json";
import { type AppConfig, defaultConfig } from "#shell/config";
import { installationSetting, readLoginSettings } from "#shell/settings";

export interface Category {
  name: string;
  base_type_system_name: string;
}

/** A person as the services list them. */
export interface User {
  id: string;
  email: string;
}

/** A ready-made account of one service, as the demo service hands it out. */
export interface DemoAccount {
  Url?: string;
  SubscriptionId?: string;
  TovrelUrl?: string;
  Domain?: string;
  UserName?: string;
  /** The account's access token. */
  Token?: string;
  /** Digest of the service's script. A demo has no subscription whose configuration would list it. */
  ScriptIntegrity?: string;
}

export type DemoAccounts = Record<
  "Zephon" | "Communications" | "Messaging" | "Signature" | "Intelligence" | "Capture",
  DemoAccount | null
>;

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
  /** The developer's name, else the user ID. */
  userName: string;
  email: string;
  config: AppConfig;
  /** What stored configurations are completed with: the defaults under the installation's app.config.json. */
  baseConfig: AppConfig;
  /** Why the subscription's configuration isn't in force although there may be one, as a sentence; "" otherwise. */
  configProblem: string;
  debug: boolean;
  useProxy: boolean;
  /** An organisation is known, so its administration service can be asked. */
  admin: boolean;
  tenantAdmin: boolean;
  applicationAdmin: boolean;
  cmsCategories: Category[];
  /** People of the subscription. */
  cmsUsers: User[];
  /** People of the tenant. Only its administrators can list them. */
  tenantUsers: User[];
  searchVersion: 1 | 2;
  auditVersion: 1 | 2;
  /** The document services are reached with the accounts of a demo, not with stored credentials. */
  isDemoEnv: boolean;
  demoAuthAccounts: DemoAccounts | null;
  /** Most records that the API Drawer keeps; 0 keeps all. */
  limitNr: number;
  /** Milliseconds that every call waits before it starts. */
  pause: number;
  saveOutput: boolean;
  onlyActionAPI: boolean;
  jsonSimple: boolean;
  /** Outlines every control whose request is running. */
  showBorder: boolean;
  /** Protects stored service credentials. */
  secretKey: string;
}

/** The address of a service with a host of its own: its label before the platform's host. */
export const serviceHost = (label: string, baseUrl: string): string => baseUrl.replace("//", `//${label}.`);

/** The members that derive from the login settings. */
export const placeOf = ({
  baseUrl,
  tenantId,
  organizationId,
  applicationId,
}: Pick<AppContext, "baseUrl" | "tenantId" | "organizationId" | "applicationId">) => ({
  baseUrl,
  cssUrl: serviceHost("css", baseUrl),
  quarrowUrl: serviceHost("quarrow", baseUrl),
  tenantId,
  organizationId,
  applicationId,
  admin: organizationId !== "",
});

function readCallLimit(): number {
  const limit = Number.parseInt(installationSetting("REACT_APP_CALL_NUMBER"), 10);
  return Number.isNaN(limit) ? 30 : Math.max(limit, 0);
}

const initialContext = (): AppContext => ({
  ...placeOf(readLoginSettings()),
  cssVersion: "v3",
  token: "",
  userId: "",
  userName: "",
  email: "",
  config: defaultConfig,
  baseConfig: defaultConfig,
  configProblem: "",
  // The host's settings override these.
  debug: installationSetting("REACT_APP_DEBUG") === "true",
  useProxy: installationSetting("REACT_APP_USE_PROXY") !== "false",
  tenantAdmin: false,
  applicationAdmin: false,
  cmsCategories: [],
  cmsUsers: [],
  tenantUsers: [],
  searchVersion: 2,
  auditVersion: 2,
  isDemoEnv: false,
  demoAuthAccounts: null,
  limitNr: readCallLimit(),
  pause: 0,
  saveOutput: true,
  onlyActionAPI: false,
  jsonSimple: false,
  showBorder: true,
  secretKey: installationSetting("REACT_APP_PASSPHRASE"),
});

/** In components: `const baseUrl = useAppContext((appCtx) => appCtx.baseUrl)`. */
export const useAppContext = create<AppContext>(initialContext);

/** Outside of components. */
export const appContext = (): AppContext => useAppContext.getState();

export const updateAppContext = (changes: Partial<AppContext>): void => useAppContext.setState(changes);

/** What to do about a missing setting, unless it may be in the subscription's configuration, which couldn't be read. */
export const settingAdvice = (advice: string): string => appContext().configProblem || advice;

/**
 * Whether a service names the signed-in developer, by id or by e-mail address. Null if it names nobody, or by a name that
 * could be the developer's too, such as an id of its own.
 */
export function isUser(person: unknown): boolean | null {
  const { id, email } = readRecord(person);
  const { userId, email: ownEmail, cmsUsers } = appContext();
  const toNames = (values: unknown[]) =>
    values.map((value) => readText(value).toLowerCase()).filter((name) => name !== "");
  const namesOf = (users: User[]) => toNames(users.flatMap((user) => [user.id, user.email]));
  const names = toNames([person, id, email]);
  const own = [...toNames([userId, ownEmail]), ...namesOf(cmsUsers.filter((user) => user.id === userId))];
  if (names.some((name) => own.includes(name))) return true;
  const others = namesOf(cmsUsers);
  const isAddress = (name: string) => name.includes("@");
  const isOther = names.some((name) => others.includes(name) || (isAddress(name) && own.some(isAddress)));
  return isOther ? false : null;
}
