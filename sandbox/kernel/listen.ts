import type { Server } from "node:http";
import type { AddressInfo } from "node:net";

/** "localhost" resolves to IPv4 or IPv6, depending on the client. */
const ADDRESSES = ["127.0.0.1", "::1"];
const ABSENT = ["EADDRNOTAVAIL", "EAFNOSUPPORT"];

/** Opens the port on each loopback address that this machine has. */
export async function listen(
  port: number,
  create: () => Server,
): Promise<{ port: number; servers: Server[] }> {
  const servers: Server[] = [];
  for (const address of ADDRESSES) {
    const server = create();
    try {
      await open(server, port, address);
    } catch (error) {
      if (ABSENT.includes((error as NodeJS.ErrnoException).code ?? "")) continue;
      for (const opened of servers) opened.close();
      throw error;
    }
    port = (server.address() as AddressInfo).port;
    servers.push(server);
  }
  return { port, servers };
}

function open(server: Server, port: number, address: string): Promise<void> {
  return new Promise((done, failed) => {
    server.once("error", failed);
    server.listen(port, address, () => {
      server.off("error", failed);
      done();
    });
  });
}
