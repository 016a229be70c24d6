import http from "node:http";
import https from "node:https";
import { type AddressInfo, connect } from "node:net";
import { text } from "node:stream/consumers";
import { expect, onTestFinished, test, vi } from "vitest";
import { proxyFor, readCompanyProxy } from "./company-proxy.ts";
import { readEnvironment } from "./environment.ts";
import { createOutgoingCalls } from "./outgoing-calls.ts";

/** Made for this test alone, for the host api.example. */
const certificate = {
  key: `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgCk+I1zICu5+0FpHy
gKTyw1Y25rJywK39HJKgC0BBvvGhRANCAASVJq8gajEMAmc/6e9dtY8jcwCCOylQ
32Q92PwpkaaxBxwMr2f9Sn1ut9plfyc357MPsq5b7Ayu6aG3gSvCnRI5
-----END PRIVATE KEY-----`,
  cert: `-----BEGIN CERTIFICATE-----
MIIBmjCCAUGgAwIBAgIUHSAXLKWfh4VrXXrqX+C7PpA8OOowCgYIKoZIzj0EAwIw
FjEUMBIGA1UEAwwLYXBpLmV4YW1wbGUwIBcNMjYxMjMwMDc1MzE5WhgPMjEyNjEy
MDYwNzUzMTlaMBYxFDASBgNVBAMMC2FwaS5leGFtcGxlMFkwEwYHKoZIzj0CAQYI
KoZIzj0DAQcDQgAElSavIGoxDAJnP+nvXbWPI3MAgjspUN9kPdj8KZGmsQccDK9n
/Up9brfaZX8nN+ezD7KuW+wMrumht4Erwp0SOaNrMGkwHQYDVR0OBBYEFCtgEQ/g
PGuPJ/rftHIx0FE80/3vMB8GA1UdIwQYMBaAFCtgEQ/gPGuPJ/rftHIx0FE80/3v
MA8GA1UdEwEB/wQFMAMBAf8wFgYDVR0RBA8wDYILYXBpLmV4YW1wbGUwCgYIKoZI
zj0EAwIDRwAwRAIgajI/iXIHX0xlqEN4flgPp6NjPp07inqCUX0cZzcb/VgCIGz2
hxCKC3AKFSkX1BJJL9G85ssmTskBdC+2ISH9JXmZ
-----END CERTIFICATE-----`,
};

async function listen(server: http.Server): Promise<number> {
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => {
    server.close();
    server.closeAllConnections();
  });
  return (server.address() as AddressInfo).port;
}

test("calls go through the company's proxy, with its password", async () => {
  vi.stubEnv("NODE_TLS_REJECT_UNAUTHORIZED", "0");
  onTestFinished(() => void vi.unstubAllEnvs());
  const service = https.createServer(certificate, async (request, response) => {
    response.end(`${request.headers["proxy-authorization"]} ${await text(request)}`);
  });
  const servicePort = await listen(service);
  const isKnown = ({ headers }: http.IncomingMessage) =>
    headers["proxy-authorization"] === `Basic ${btoa("jo:p@ss#1")}`;
  const tunnels: (string | undefined)[] = [];
  const proxy = http.createServer((request, response) => {
    response.writeHead(isKnown(request) ? 200 : 407).end(request.url);
  });
  proxy.on("connect", (request, socket) => {
    tunnels.push(request.url);
    if (!isKnown(request)) return socket.end("HTTP/1.1 407 Who are you\r\n\r\n");
    const onward = connect(servicePort, "127.0.0.1", () => socket.write("HTTP/1.1 200 OK\r\n\r\n"));
    socket.pipe(onward).pipe(socket);
  });
  const port = await listen(proxy);

  function callsThrough(user: string) {
    const company = readCompanyProxy(`${user}@127.0.0.1:${port}`);
    const log = { debug() {}, info() {}, warn() {}, error() {} };
    const startCall = createOutgoingCalls({ httpsProxy: company, httpProxy: company, noProxy: [] }, log);
    return (address: string) =>
      new Promise<string>((resolve, reject) => {
        const request = startCall(new URL(address), { method: "POST" });
        request.on("response", (answer) => resolve(text(answer))).on("error", reject);
        request.end("body");
      });
  }

  const call = callsThrough("jo:p%40ss%231");
  expect(await call("https://api.example/a")).toBe("undefined body");
  expect(await call("https://api.example/b")).toBe("undefined body");
  expect(tunnels).toEqual(["api.example:443"]);
  expect(await call("http://api.example/a?b=1")).toBe("http://api.example/a?b=1");
  await expect(callsThrough("jo:other")("https://api.example/")).rejects.toThrow("Check them in HTTPS_PROXY");
});

test.each([
  ["https://api.example.com/", "", "https"],
  ["http://api.example.com/", "", "http"],
  ["https://api.example.com/", "example.org, example.com", undefined],
  ["https://api.example.com/", ".Example.com", undefined],
  ["https://api.example.com/", "*", undefined],
  ["https://api.example.com/", "*.example.com:8443", "https"],
  ["https://api.example.com:8443/", "*.example.com:8443", undefined],
  ["https://myexample.com/", "example.com", "https"],
  ["http://eu-1.api.localhost:5100/", "", undefined],
  ["http://127.0.0.1:5100/", "", undefined],
  ["http://[::1]:5100/", "", undefined],
])("%s with NO_PROXY=%j goes through the proxy for %s", (address, noProxy, scheme) => {
  const { network } = readEnvironment(
    { https_proxy: "https.example:1", HTTP_PROXY: "http://http.example:1/", NO_PROXY: noProxy },
    "linux",
  );
  expect(proxyFor(new URL(address), network)?.address).toBe(scheme && `http://${scheme}.example:1`);
});
