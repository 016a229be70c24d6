import type { Fault, Faults } from "./faults.ts";
import { HttpError, type Route } from "./service.ts";

/** Path that returns the sandbox's data folder. */
export const FOLDER_PATH = "/sandbox/folder";

/** The control routes below /sandbox. */
export function controls(folder: string, faults: Faults, reset: () => Promise<void>): Route[] {
  return [
    { method: "GET", path: FOLDER_PATH, open: true, answer: () => ({ status: 200, body: folder }) },
    {
      method: "POST",
      path: "/sandbox/reset",
      open: true,
      async answer({ headers }) {
        await reset();
        const isPage = headers.accept?.includes("text/html");
        return isPage ? { status: 303, headers: { location: "/?reset" } } : { status: 204 };
      },
    },
    {
      method: "POST",
      path: "/sandbox/faults",
      open: true,
      async answer(call) {
        const fault = await call.body<Fault>();
        if (!fault.path) throw new HttpError(400, "A fault needs a path", { errorCode: "INVALID_FAULT" });
        faults.add(fault);
        return { status: 204 };
      },
    },
  ];
}
