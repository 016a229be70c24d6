import { filterHttpUrl } from "#base/sanitize";
import type { RuntimeCommand } from "#forms/protocol";
import type { ControlConfig } from "./config.ts";
import type { ControlElement } from "./control-element.ts";

interface QueryBinding {
  param: string;
  value: string;
  isPropertyPath: boolean;
}

/** The parameters of an address. A value that holds `${path}` stands for that property. */
function setQueryBindings(url: string): QueryBinding[] {
  const pairs = url.split("?")[1]?.split("&") ?? [];
  return pairs.filter(Boolean).map((pair) => {
    const [param = "", value = ""] = pair.split("=");
    const path = /\$\{([^}]*)/.exec(value)?.[1];
    return { param, value: path ?? value, isPropertyPath: path !== undefined };
  });
}

/** The address of a link or frame, with the present values of the properties that its query names. */
export class BoundUrl {
  /** Empty until it is loaded, and for anything but an http or https address. */
  href = "";

  #latestLoad = 0;

  constructor(private readonly control: ControlElement<ControlConfig & { url: string }>) {}

  async load(): Promise<void> {
    const load = ++this.#latestLoad;
    const values = new Map<string, unknown>();
    for (const propertyPath of this.#paths) {
      values.set(propertyPath, (await this.control.sendMessage({ type: "getValue", propertyPath }))?.value);
    }
    if (load !== this.#latestLoad) return;
    const fill = (query: string) =>
      query.replace(/\$\{([^}]*)\}/g, (_, path) => encodeURIComponent(String(values.get(path) ?? "")));
    this.href = filterHttpUrl(String(this.control.config.url).replace(/\?.*/, fill));
    this.control.update();
  }

  /** Loads again when the command says that one of the properties has changed. */
  async follow({ data }: RuntimeCommand): Promise<void> {
    if (data?.type === "rebind" && this.#paths.includes(data.propertyPath ?? "")) await this.load();
  }

  get #paths(): string[] {
    return setQueryBindings(String(this.control.config.url)).flatMap((binding) =>
      binding.isPropertyPath ? [binding.value] : [],
    );
  }
}
