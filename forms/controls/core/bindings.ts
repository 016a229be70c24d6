import { readJson, readRecord } from "#base/json";
import { ComponentMapper } from "./component-mapper.ts";

/**
 * Applies a `data-qz5` attribute: each key names a member of the control, its value the member of the host that
 * supplies it, such as "config.controls[2]". Functions are bound to the host.
 */
export function assignBindings(control: HTMLElement, host: HTMLElement, json: string): void {
  for (const [name, path] of Object.entries(readRecord(readJson(json)))) {
    // Only members that the library declares, never the browser's own, such as `innerHTML`.
    if (name in HTMLElement.prototype || !ComponentMapper.isSafeKey(name)) continue;
    const value = readMember(host, String(path));
    if (value !== undefined)
      Reflect.set(control, name, typeof value === "function" ? value.bind(host) : value);
  }
}

function readMember(host: object, path: string): unknown {
  let value: unknown = host;
  for (const key of path.match(/[^.[\]]+/g) ?? []) {
    if (typeof value !== "object" || value === null || !ComponentMapper.isSafeKey(key)) return undefined;
    value = Reflect.get(value, key);
  }
  return value;
}
