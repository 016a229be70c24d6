import { sendText } from "./answer.ts";
import type { Log } from "./log.ts";
import { type LoopbackServer, listenOnLoopback } from "./loopback.ts";

const callbackPaths = ["/kzr-cli/auth-callback", "/login/oauth2/code"];

export interface CallbackServer {
  startTempServer(): Promise<void>;
  stopTempServer(): Promise<void>;
}

/**
 * Receives the redirects of sign-ins that are registered with a fixed address on this machine, and sends them
 * on to the app with their query as it came. It runs only while such a sign-in is under way.
 */
export function createCallbackServer(port: number, appOrigin: string, log: Log): CallbackServer {
  let running: Promise<LoopbackServer | undefined> | undefined;

  async function listen(): Promise<LoopbackServer | undefined> {
    try {
      const server = await listenOnLoopback(port, (request, response) => {
        const [path = "", query] = (request.url ?? "").split(/\?(.*)/s);
        if (request.method !== "GET" || !callbackPaths.includes(path)) {
          return sendText(response, 404, "text/plain", "Not found");
        }
        const target = query ? `${appOrigin}?${query}` : appOrigin;
        log.info(`Redirecting to: ${appOrigin}`);
        response.writeHead(302, { location: target }).end();
      });
      log.info(`Started the temp server at: http://localhost:${port}`);
      return server;
    } catch (error) {
      log.error(`Temporary Server listen error: ${(error as Error).message}`);
      running = undefined;
      return undefined;
    }
  }

  return {
    async startTempServer() {
      running ??= listen();
      await running;
    },
    async stopTempServer() {
      const server = await running;
      running = undefined;
      if (!server) return;
      await server.close();
      log.info(`Stopped the temp server at: http://localhost:${port}`);
    },
  };
}
