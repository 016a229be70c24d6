import type { IncomingMessage, RequestListener, Server, ServerResponse } from "node:http";
import type { HostSettings } from "#shell/desktop";
import { sendProblem, sendText } from "./answer.ts";
import { getCustAppConfig } from "./configuration-file.ts";
import type { HostEnvironment } from "./environment.ts";
import { withSettings } from "./index-page.ts";
import type { Log } from "./log.ts";
import { isOwnCaller, isOwnHost, listenOnLoopback } from "./loopback.ts";
import { createOutgoingCalls } from "./outgoing-calls.ts";
import { createProxy } from "./proxy.ts";
import { isProxyPath } from "./proxy-target.ts";

/** The demo page that may frame the app. The page accepts demo tokens from the same default. */
const defaultParentOrigin = "http://localhost:5013";

/** Where the UI's files come from: the built folders, or a development server. */
export interface PageSource {
  indexPage(): Promise<string>;
  /** Answers with the file of that path. False if there is none. */
  sendFile(path: string, request: IncomingMessage, response: ServerResponse): Promise<boolean>;
}

export interface LocalServer {
  port: number;
  servers: Server[];
  close(): Promise<void>;
}

export interface LocalServerOptions {
  environment: HostEnvironment;
  /** The folder that may hold app.config.json. */
  configurationFolder: string;
  pages: PageSource;
  log: Log;
}

/** Serves the UI's files, the host settings and the proxy on the loopback interface. */
export async function startLocalServer(options: LocalServerOptions): Promise<LocalServer> {
  const { environment, configurationFolder, pages, log } = options;
  const proxy = createProxy(environment.baseUrl, createOutgoingCalls(environment.network, log), log);
  const headers = securityHeaders(environment.pageSettings);
  // Known once the server listens; no request arrives before.
  let port = environment.port;

  async function answerPage(path: string, request: IncomingMessage, response: ServerResponse): Promise<void> {
    response.setHeader("access-control-allow-origin", `http://localhost:${port}`);
    for (const [name, value] of Object.entries(headers)) response.setHeader(name, value);
    const isRead = request.method === "GET" || request.method === "HEAD";
    if (isRead && (path === "/" || path === "/index.html")) {
      const page = withSettings(await pages.indexPage(), environment.pageSettings);
      // With "no-store", browsers couldn't keep the page for who goes back and comes again.
      return sendText(response, 200, "text/html", page, "no-cache");
    }
    if (isRead && path === "/electron") {
      const settings = await hostSettings(environment, configurationFolder, log);
      return sendText(response, 200, "application/json", JSON.stringify(settings));
    }
    if (isRead && (await pages.sendFile(path, request, response))) return;
    sendText(response, 404, "text/plain", "Not found");
  }

  const handler: RequestListener = (request, response) => {
    const path = (request.url ?? "/").replace(/\?.*$/s, "");
    if (isProxyPath(path)) {
      if (isOwnCaller(request, port)) return proxy(request, response);
      return sendProblem(response, 403, "Only the app's own pages may send calls through this server.");
    }
    if (!isOwnHost(request, port)) {
      return sendProblem(
        response,
        403,
        `This server is http://localhost:${port} and answers to no other name.`,
      );
    }
    answerPage(path, request, response).catch((error: Error) => {
      log.error(`${request.method} ${path}: ${error.message}`);
      if (response.headersSent) response.destroy();
      else sendText(response, 500, "text/plain", error.message);
    });
  };

  const server = await listenOnLoopback(environment.port, handler);
  port = server.port;
  log.info(`Server started on port ${port}`);
  return server;
}

async function hostSettings(
  environment: HostEnvironment,
  configurationFolder: string,
  log: Log,
): Promise<HostSettings> {
  const customConfig = await getCustAppConfig(configurationFolder);
  log.info(
    customConfig
      ? `Read the app.config.json file from ${configurationFolder}`
      : `No custom config file found, current resources directory: ${configurationFolder}`,
  );
  return {
    electron: environment.isDesktopHost,
    ignoreSubConfig: environment.ignoreSubConfig,
    debug: environment.debug,
    useProxy: environment.useProxy,
    customConfig,
  };
}

/**
 * The policy leaves scripts, images, frames and popups open: the viewing, reporting and signature services supply
 * scripts that the page checks by digest and then runs inline, from addresses that only the developer's
 * configuration knows. It closes what neither they nor the app need.
 */
function securityHeaders(pageSettings: Record<string, string>): Record<string, string> {
  const parent = pageSettings.REACT_APP_PARENT_ORIGIN ?? defaultParentOrigin;
  return {
    "content-security-policy": [
      "base-uri 'self'",
      "object-src 'self' blob:",
      `frame-ancestors 'self' ${/^https?:\/\/[^\s;,]+$/.test(parent) ? parent : ""}`.trim(),
    ].join("; "),
    "x-content-type-options": "nosniff",
    "referrer-policy": "same-origin",
  };
}
