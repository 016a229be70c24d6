import { execFileSync, spawn } from "node:child_process";
import http from "node:http";
import { createInterface } from "node:readline";
import { fileURLToPath } from "node:url";
import { fastest, report } from "#tools/bench";

const size = 20_000_000;
const largeSize = 1_000_000_000;
const rounds = 30;

if (process.argv[2] === "bare-pipe") runBarePipe();
else await measure();

/** The baseline: a minimal proxy. */
function runBarePipe() {
  const server = http.createServer((request, response) => {
    const { qvproxyurl, ...headers } = request.headers;
    const forwarded = http.request(qvproxyurl, { method: request.method, headers }, (answer) => {
      response.writeHead(answer.statusCode, answer.headers);
      answer.pipe(response);
    });
    request.pipe(forwarded);
  });
  server.listen(0, "127.0.0.1", () => console.log(`app http://localhost:${server.address().port}`));
}

async function measure() {
  const target = http.createServer((request, response) => {
    if (request.method === "GET") return sendBytes(response, Number(request.url.slice(1)));
    request.resume().on("end", () => response.end());
  });
  await new Promise((resolve) => target.listen(0, "127.0.0.1", resolve));
  const address = `http://127.0.0.1:${target.address().port}/`;

  const host = await start("dist/host.js", ["--no-window", "--data", ".cache/bench"]);
  const baseline = await start(fileURLToPath(import.meta.url), ["bare-pipe"]);
  try {
    for (const [name, method] of [
      ["proxy download", "GET"],
      ["proxy upload", "POST"],
    ]) {
      const [hostTime, pipeTime] = await fastest(
        rounds,
        () => transfer(host.port, address, method, size),
        () => transfer(baseline.port, address, method, size),
      );
      const grown = await measureMemory(host, address, method);
      report(name, pipeTime / hostTime, "of the throughput of a bare Node pipe", { atLeast: 0.9 });
      report(name, grown, "MB more memory for a body of 1 GB", { below: 64 });
    }
  } finally {
    host.child.kill();
    baseline.child.kill();
    target.close();
    target.closeAllConnections();
  }
}

/** Megabytes by which the host grows while one large body passes through it. */
async function measureMemory(host, address, method) {
  const before = residentMemory(host);
  let highest = before;
  const watch = setInterval(() => {
    highest = Math.max(highest, residentMemory(host));
  }, 100);
  await transfer(host.port, address, method, largeSize);
  clearInterval(watch);
  return Math.round((highest - before) / 1e6);
}

async function start(script, parameters) {
  const child = spawn(process.execPath, [script, ...parameters], {
    env: { ...process.env, PORT: "0" },
    stdio: ["ignore", "pipe", "inherit"],
  });
  for await (const line of createInterface({ input: child.stdout })) {
    if (line.startsWith("app ")) return { child, port: new URL(line.slice(4)).port };
  }
  throw new Error(`${script} didn't start.`);
}

function transfer(port, address, method, bytes) {
  return new Promise((resolve, reject) => {
    const headers = { qvProxyUrl: address + bytes };
    if (method === "POST") headers["content-length"] = bytes;
    const request = http.request({ port, path: "/proxy", method, headers, agent: false }, (answer) => {
      answer.resume().on("end", resolve);
    });
    request.on("error", reject);
    if (method === "POST") sendBytes(request, bytes);
    else request.end();
  });
}

function sendBytes(stream, bytes) {
  const piece = Buffer.alloc(64 * 1024);
  let left = bytes;
  const write = () => {
    while (left > 0) {
      const next = left < piece.length ? piece.subarray(0, left) : piece;
      left -= next.length;
      if (!stream.write(next)) return stream.once("drain", write);
    }
    stream.end();
  };
  write();
}

function residentMemory({ child }) {
  return Number(execFileSync("ps", ["-o", "rss=", "-p", String(child.pid)], { encoding: "utf8" })) * 1024;
}
