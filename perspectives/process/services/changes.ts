import { type Result, success } from "#base/result";
import {
  changeOnce,
  expectConfirmation,
  expectStatus,
  type Method,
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
