import { spawn } from "node:child_process";

/** Opens the address as a click on a link in any other program would. */
export function openInSystemBrowser(url: string, onFailure: (reason: string) => void): void {
  const [program, ...parameters] = opener(process.platform);
  const child = spawn(program, [...parameters, url], { detached: true, stdio: "ignore" });
  child.on("error", (error) => onFailure(error.message));
  child.unref();
}

function opener(platform: NodeJS.Platform): [string, ...string[]] {
  if (platform === "darwin") return ["open"];
  // Unlike "start", this takes the address without a shell.
  if (platform === "win32") return ["rundll32", "url.dll,FileProtocolHandler"];
  return ["xdg-open"];
}
