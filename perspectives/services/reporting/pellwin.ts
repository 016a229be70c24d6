/* The script API of the reporting engine, as far as the app calls it. The reporting service supplies the script. */

/** By the parameter's name; "" leaves one open. */
export type ParameterValues = Readonly<Record<string, string>>;

interface RequestOptions {
  setRepositoryType(type: unknown): void;
  setProfile(profile: string): void;
  setExternalToken(token: string): void;
  setCustomParameters(parameters: object): void;
}

interface UIOptions {
  enableToolBar(isEnabled: boolean): void;
}

/** Draws into an element of the page, once it is submitted. */
interface Area {
  setSize(width: string, height: number): void;
  submit(done: () => void): void;
}

interface Viewer extends Area {
  setReportName(name: string): void;
  setParameterValues(values: ParameterValues): void;
  setBookmark(bookmark: string): void;
  setUIOptions(options: UIOptions): void;
  /** Turns interactive viewing on. */
  enableNY(): void;
  disableNY(): void;
}

interface Parameter extends Pick<Area, "submit"> {
  setReportName(name: string): void;
  /** Null for a report without parameters. */
  getParameterValues(): ParameterValues | null;
}

interface Dashboard extends Area {
  setDashboardName(name: string): void;
  setIsDesigner(isDesigner: boolean): void;
  setIsStandalone(isStandalone: boolean): void;
  onUnload(): void;
}

type Callbacks = [done: () => void, failed: (exception: { getMessage(): string }) => void];

export interface Pellwin {
  load(library: "viewer" | "parameter" | "dashboard"): void;
  isInitialized(): boolean;
  initialize(url: string, options: RequestOptions, user: null, password: null, ...callbacks: Callbacks): void;
  authenticate(
    url: string,
    options: RequestOptions,
    user: null,
    password: null,
    credentials: null,
    ...callbacks: Callbacks
  ): void;
  RequestOptions: { new (): RequestOptions; REPOSITORY_SERVER: unknown };
  Viewer: new (elementId: string) => Viewer;
  viewer: { UIOptions: new () => UIOptions };
  Parameter: new (elementId: string) => Parameter;
  Dashboard: new (elementId: string) => Dashboard;
}

/** The page globals of the engine and of what it shows. */
export const page = globalThis as {
  pellwin?: Pellwin;
  /** The dashboard that was shown last. */
  tmpDashboard?: Dashboard;
  /** The parameter form of the report that is shown. */
  param1?: Parameter;
  hasParameters?: boolean;
};
