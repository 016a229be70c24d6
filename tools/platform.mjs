import { execFileSync } from "node:child_process";
import { randomBytes } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/**
 * The settings that the developer gave: the environment, and below it the file .env. The host reads the file, so that
 * both agree on it. An empty value counts as not given.
 */
export function givenSettings() {
  const file = existsSync(".env")
    ? JSON.parse(execFileSync(process.execPath, ["dist/host.js", "--print-settings"], { encoding: "utf8" }))
    : {};
  return Object.fromEntries(Object.entries({ ...file, ...process.env }).filter(([, value]) => value !== ""));
}

const regions = ["us", "ca", "au", "eu-1", "eu", "na-1-dev", "na-1"];

/** The settings with which the app finds the sandbox and its sample tenant. */
export function sandboxSettings(port) {
  return {
    REACT_APP_BASE_URL: `http://eu-1.api.localhost:${port}`,
    REACT_APP_PLATFORM_DOMAIN: `http://localhost:${port}`,
    REACT_APP_SIGN_URLS: regions
      .map((region) => `${region}=http://${region}.sign.localhost:${port}`)
      .join(" "),
    SIGN_HOST_PATTERN: `*.sign.localhost:${port}`,
    REACT_APP_API_URL: `http://localhost:${port}/demo/exchange-token`,
    REACT_APP_VARO_REST_URL: `http://localhost:${port}`,
    REACT_APP_TENANT_ID: "nordwind-dev",
    REACT_APP_CLIENT_ID: "claims-console",
    REACT_APP_ORGANIZATION_ID: "nordwind",
    REACT_APP_APPLICATION_ID: "claims",
  };
}

/**
 * The pass phrase for stored credentials. It is kept on disk, since they can't be decrypted without it. A full disk must not
 * leave an empty one.
 */
export function keptPassphrase(folder) {
  const path = join(folder, "passphrase");
  const kept = existsSync(path) ? readFileSync(path, "utf8") : "";
  if (kept) return kept;
  const passphrase = randomBytes(24).toString("base64url");
  mkdirSync(folder, { recursive: true });
  writeFileSync(`${path}.new`, passphrase, { mode: 0o600 });
  renameSync(`${path}.new`, path);
  return passphrase;
}
