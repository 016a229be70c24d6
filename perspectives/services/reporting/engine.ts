import { failure, messageOf, type Result, success } from "#base/result";
import { addServiceScript } from "#perspectives/services/clients/scripts";
import { getIntelligenceToken, type ServiceAccess } from "#perspectives/services/clients/tokens";
import { appContext } from "#shell/context";
import { type ParameterValues, type Pellwin, page } from "./pellwin.ts";
import { missingToken } from "./requests.ts";

/** Ids of the elements that the engine draws into. */
export const areas = {
  report: "varo-report-content",
  parameters: "varo-report-parameters",
  dashboard: "varo-dashboard-content",
};

const enginePath = "/bireportingjs/zenthal";

/** A script that has run gets ten seconds to define the engine. */
const poll = { interval: 500, attempts: 20 };

const canceled = failure("Canceled.");

export interface ReportOptions {
  name: string;
  /** Used unless the engine's parameter form is shown. */
  values: ParameterValues;
  /** "build" draws the engine's parameter form anew, "keep" reads the one that is shown. */
  form: "none" | "build" | "keep";
  hasToolbar: boolean;
  isInteractive: boolean;
}

export const showReport = (options: ReportOptions, signal: AbortSignal): Promise<Result<true>> =>
  withEngine(false, signal, (pellwin) => {
    const { name, form, hasToolbar, isInteractive } = options;
    console.log("Reached the loadReport callback");
    // The values of another report's form don't belong to this one.
    if (form !== "keep") page.param1 = undefined;
    const viewer = new pellwin.Viewer(areas.report);
    console.log(`Setting report name: ${name}`);
    viewer.setReportName(name);
    const values = page.param1?.getParameterValues() ?? options.values;
    if (Object.keys(values).length > 0) {
      console.log("Got params: ", values);
      viewer.setParameterValues(values);
    }
    viewer.setBookmark("");
    const uiOptions = new pellwin.viewer.UIOptions();
    uiOptions.enableToolBar(hasToolbar);
    viewer.setUIOptions(uiOptions);
    viewer.setSize("100%", 0.7 * innerHeight);
    viewer.submit(() => (isInteractive ? viewer.enableNY() : viewer.disableNY()));
    console.log(isInteractive ? "Submit with NY" : "Submit without NY");
    if (form === "build") buildParameterForm(pellwin, name);
  });

export const showDashboard = (name: string, signal: AbortSignal): Promise<Result<true>> =>
  withEngine(true, signal, (pellwin) => {
    console.log("Inside the callback function");
    page.tmpDashboard?.onUnload();
    const dashboard = new pellwin.Dashboard(areas.dashboard);
    page.tmpDashboard = dashboard;
    dashboard.setDashboardName(name);
    dashboard.setIsDesigner(false);
    dashboard.setIsStandalone(false);
    dashboard.setSize("100%", 0.7 * innerHeight);
    dashboard.submit(() => console.log("Submit callback"));
    console.log("Submit called");
  });

function buildParameterForm(pellwin: Pellwin, name: string): void {
  const form = new pellwin.Parameter(areas.parameters);
  page.param1 = form;
  form.setReportName(name);
  form.submit(() => {
    const values = form.getParameterValues();
    page.hasParameters = values !== null;
    if (values) console.log("Got params", values);
    else console.log("Params null");
  });
}

/** Runs `display` once the engine is signed in with a current token, unless `signal` has aborted by then. */
async function withEngine(
  force: boolean,
  signal: AbortSignal,
  display: (pellwin: Pellwin) => void,
): Promise<Result<true>> {
  console.log("Waiting for JSAPI component to be  ready...");
  const service = await getIntelligenceToken();
  if (!service.ok) return missingToken(service);
  const engine = await loadEngine(service.data.url, signal);
  if (!engine.ok) return engine;
  try {
    const signedIn = await signIn(engine.data, service.data, force);
    if (signal.aborted) return canceled;
    if (signedIn.ok) display(engine.data);
    return signedIn;
  } catch (error) {
    console.error(error);
    return failure(messageOf(error));
  }
}

async function loadEngine(url: string, signal: AbortSignal): Promise<Result<Pellwin>> {
  if (!page.pellwin) {
    const src = `${url}${enginePath}/jsapi`;
    console.log(`Adding js file: ${src}`);
    const added = await addServiceScript("varo_view_js", src, appContext().config.bir.bir_script_integrity);
    if (!added.ok) return added;
  }
  for (let attempt = 0; !page.pellwin; attempt++) {
    if (signal.aborted) return canceled;
    if (attempt === poll.attempts) return failure("The service's script didn't start the reporting engine.");
    console.log("Not ready");
    await new Promise((resolve) => setTimeout(resolve, poll.interval));
  }
  return success(page.pellwin);
}

/** `force` initializes an engine again that only needs the new token. */
function signIn(pellwin: Pellwin, { url, token }: ServiceAccess, force: boolean): Promise<Result<true>> {
  console.log("JSAPI loaded, initializing libraries");
  for (const library of ["viewer", "parameter", "dashboard"] as const) pellwin.load(library);
  const options = new pellwin.RequestOptions();
  options.setRepositoryType(pellwin.RequestOptions.REPOSITORY_SERVER);
  options.setProfile("enterprise");
  options.setExternalToken(token);
  options.setCustomParameters({});
  document.body.classList.add("app-body");
  console.log("JSAPI loaded, checking isInitialized");
  return new Promise((resolve) => {
    const done = () => resolve(success(true));
    const failed = (exception: { getMessage(): string }) => {
      console.log(`Pellwin exception: ${exception.getMessage()}`, exception);
      resolve(failure(exception.getMessage()));
    };
    if (force || !pellwin.isInitialized()) {
      console.log("Will Initialize");
      pellwin.initialize(url + enginePath, options, null, null, done, failed);
      console.log("JSAPI initialize called");
    } else {
      console.log("Will Authenticate");
      pellwin.authenticate(url + enginePath, options, null, null, null, done, failed);
      console.log("JSAPI authenticate called");
    }
  });
}
