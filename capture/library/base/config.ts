import type { Log, LogLevel } from "./log-service.ts";

/** The keys that the library reads. The widget and its host add their own. */
export interface LibraryConfig {
  [key: string]: unknown;
  baseRestUrl?: string;
  /** In bytes, from 1 KB to 100 MB, which is the default. */
  maxUploadFileSize?: number;
  isSaaS?: boolean;
  log?: Partial<Log>;
  logLevel?: LogLevel;
  /** The cultures that each language pack offers. */
  langPackDef?: Record<string, readonly string[]>;
  /** The folder that holds the files `<pack>.<culture>.json`. */
  langPackLocUrl?: string;
  /** Texts that come with the application, by pack and then by culture. */
  appResources?: { strings?: Record<string, Record<string, object>> };
  /** Test switches: pad every text, or frame it by right-to-left characters. */
  padStrings?: boolean;
  rtltest?: boolean;
}

const page = globalThis as { ZRConfig?: LibraryConfig };
page.ZRConfig ??= {};

/** The page global of this name. A host may create it before the library loads, and change its keys later. */
export const ZRConfig = page.ZRConfig;

const services = new Map<unknown, unknown>();

/** Hands out the page's one instance of each service, made on first use. */
export const serviceInjector = {
  get<Service>(Type: new () => Service): Service {
    if (!services.has(Type)) services.set(Type, new Type());
    return services.get(Type) as Service;
  },
};
