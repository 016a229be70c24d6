import { dataOr, type Result, success } from "#base/result";
import { notify } from "#shell/context";
import {
  changeOnce,
  expectConfirmation,
  expectStatus,
  type Method,
  notifyFailure,
  request,
  serviceRequest,
} from "#shell/net";

/** Sends a change that the user asked for. True if the service confirmed it, if only by its status. */
export const sendChange = async (method: Method, path: string, data?: unknown): Promise<boolean> =>
  (await request(serviceRequest(method, path, { data, isAction: true }), expectStatus())).ok;

/** Sends a change that can't be repeated. If its answer is lost, `isDone` tells whether it was carried out. */
export async function sendChangeOnce(
  method: Method,
  path: string,
  data: unknown,
  isDone: () => Promise<Result<boolean>>,
  key?: string,
): Promise<boolean> {
  const answer = await changeOnce({
    request: serviceRequest(method, path, { data, isAction: true }),
    expected: expectConfirmation,
    key,
    async find() {
      const done = await isDone();
      return done.ok ? success(done.data || null) : done;
    },
  });
  return answer.ok;
}

/** Deletes one of an instance's variables or comments. It is also done if somebody else was faster, as `isGone` tells. */
export async function sendRemoval(path: string, isGone: () => Promise<Result<boolean>>): Promise<boolean> {
  const answer = await changeOnce({
    request: serviceRequest("delete", path, { isAction: true }),
    expected: expectConfirmation,
    quiet: true,
    async find() {
      const gone = await isGone();
      return gone.ok ? success(gone.data || null) : gone;
    },
  });
  if (answer.ok) return true;
  if (!("status" in answer)) notify("error", answer.reason);
  // The whole instance may have ended, which answers with the same status.
  else if (answer.status !== 404 || !dataOr(await isGone(), false)) notifyFailure(answer);
  else return true;
  return false;
}
