import { failure, type Result, success } from "#base/result";
import { settingAdvice } from "#shell/context";
import { type ApiRequest, expectFile, request } from "#shell/net";
import { agreeToScript } from "./agreed-scripts.ts";

/*
 * Some services supply a script that runs in the app's page, with all its rights. It runs only if the configuration
 * lists its digest, in the form of Subresource Integrity: "sha384-" and the digest in base64.
 */

const digestForm = /^sha(256|384|512)-[A-Za-z0-9+/]+={0,2}$/;

/** A browser takes an integrity attribute without a valid digest as no check at all. */
const validDigests = (integrity: readonly string[]): string[] =>
  integrity.map((digest) => digest.trim()).filter((digest) => digestForm.test(digest));

const place = "Accepted scripts in App Config";

const noDigest = (digest = "") =>
  failure(
    settingAdvice(
      `The configuration lists no digest for the service's script. Add ${digest || "it"} under ${place}.`,
    ),
  );

/** Fetches a script as a recorded call, and runs it. The answer must come from the origin that was asked. */
export async function runServiceScript(
  call: ApiRequest,
  integrity: readonly string[],
): Promise<Result<void>> {
  const answer = await request({ ...call, responseType: "blob" }, expectFile());
  if (!answer.ok) return answer;
  if (answer.data.size === 0) return failure("The service's script is empty.");
  if (new URL(answer.finalUrl).origin !== new URL(call.url).origin) {
    return failure("The service's script came from another address than the configured one.");
  }
  const digests = validDigests(integrity);
  const bytes = await answer.data.arrayBuffer();
  if (digests.length === 0) return noDigest(await digestOf(bytes, "384"));
  const matches = await Promise.all(
    digests.map(async (digest) => digest === (await digestOf(bytes, digest.slice(3, 6)))),
  );
  if (!matches.includes(true))
    return failure(
      settingAdvice(
        `The service's script doesn't have a digest that the configuration lists. If the service has a new script, add ${await digestOf(bytes, "384")} under ${place}.`,
      ),
    );
  const script = document.createElement("script");
  script.text = new TextDecoder().decode(bytes);
  document.head.append(script);
  // It has run.
  script.remove();
  return success(undefined);
}

async function digestOf(bytes: ArrayBuffer, bits: string): Promise<string> {
  const digest = new Uint8Array(await crypto.subtle.digest(`SHA-${bits}`, bytes));
  return `sha${bits}-${btoa(String.fromCharCode(...digest))}`;
}

/** Scripts that have run or are loading, by their address. */
const added = new Map<string, Promise<Result<void>>>();

/**
 * Adds a script by its address, once, and has the browser check its digest. Asks the user first if only the
 * configuration vouches for its host. After a failure it can be added again.
 */
export function addServiceScript(
  id: string,
  src: string,
  integrity: readonly string[],
): Promise<Result<void>> {
  const digests = validDigests(integrity);
  if (digests.length === 0) return Promise.resolve(noDigest());
  const loading = added.get(src) ?? addAgreedScript(id, src, digests);
  added.set(src, loading);
  return loading;
}

async function addAgreedScript(id: string, src: string, digests: readonly string[]): Promise<Result<void>> {
  const agreed = await agreeToScript(src, digests);
  const result = agreed.ok ? await loadScript(id, src, digests) : agreed;
  if (!result.ok) added.delete(src);
  return result;
}

const loadScript = (id: string, src: string, digests: readonly string[]): Promise<Result<void>> =>
  new Promise((resolve) => {
    const script = Object.assign(document.createElement("script"), {
      id,
      src,
      integrity: digests.join(" "),
      crossOrigin: "anonymous",
    });
    script.addEventListener("load", () => resolve(success(undefined)));
    script.addEventListener("error", () => {
      script.remove();
      resolve(
        failure(
          `The service's script can't be loaded, or doesn't have a digest that the configuration lists under ${place}.`,
        ),
      );
    });
    document.head.append(script);
  });
