import tls from "node:tls";

/** What Node offers since 22.21 and 24.5. */
interface AgentOptions {
  /** Certificate authorities. */
  ca?: string[];
  /** Names a proxy as the usual variables do. */
  proxyEnv?: Record<string, string>;
}

const local = "localhost,.localhost,127.0.0.1,::1";

/**
 * How calls leave a company's network: through the proxy of HTTPS_PROXY and HTTP_PROXY, except for the hosts of NO_PROXY,
 * and with the authorities that the system trusts, since many companies inspect encrypted calls.
 */
export function companyNetwork(variables: Record<string, string | undefined>): AgentOptions {
  const read = (name: string) => variables[name] || variables[name.toLowerCase()] || "";
  const { getCACertificates } = tls as { getCACertificates?(type: "default" | "system"): string[] };
  const noProxy = read("NO_PROXY");
  return {
    ...(getCACertificates && {
      ca: [...new Set([...getCACertificates("default"), ...getCACertificates("system")])],
    }),
    proxyEnv: {
      HTTPS_PROXY: read("HTTPS_PROXY"),
      HTTP_PROXY: read("HTTP_PROXY"),
      NO_PROXY: noProxy ? `${noProxy},${local}` : local,
    },
  };
}
