import { execFileSync, spawn } from "node:child_process";
import http from "node:http";
import { createInterface } from "node:readline";
import { fileURLToPath } from "node:url";

const size = 20_000_000;
const largeSize = 1_000_000_000;
const rounds = 30;

if (process.argv[2] === "bare-pipe") runBarePipe();
else await measure();

/** The yardstick: the fewest lines that pass a request on and its answer back. */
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
  const yardstick = await start(fileURLToPath(import.meta.url), ["bare-pipe"]);
  try {
    for (const [name, method] of [
      ["proxy download", "GET"],
      ["proxy upload", "POST"],
    ]) {
      const ratio = await compareSpeed(host, yardstick, address, method);
      const grown = await measureMemory(host, address, method);
      console.log(`${name}: ${ratio.toFixed(2)} of the throughput of a bare Node pipe (at least 0.9)`);
      console.log(`${name}: ${grown} MB more memory for a body of 1 GB (less than 64)`);
    }
  } finally {
    host.child.kill();
    yardstick.child.kill();
    target.close();
    target.closeAllConnections();
  }
}

/** Both take turns, and each is judged by its best time, so that a busy machine doesn't decide. */
async function compareSpeed(host, yardstick, address, method) {
  let hostTime = Number.POSITIVE_INFINITY;
  let yardstickTime = Number.POSITIVE_INFINITY;
  for (let round = 0; round < rounds; round++) {
    hostTime = Math.min(hostTime, await transfer(host.port, address, method, size));
    yardstickTime = Math.min(yardstickTime, await transfer(yardstick.port, address, method, size));
  }
  return yardstickTime / hostTime;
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
  const started = performance.now();
  return new Promise((resolve, reject) => {
    const headers = { qvProxyUrl: address + bytes };
    if (method === "POST") headers["content-length"] = bytes;
    const request = http.request({ port, path: "/proxy", method, headers, agent: false }, (answer) => {
      answer.resume().on("end", () => resolve(performance.now() - started));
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
