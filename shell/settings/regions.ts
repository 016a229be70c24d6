import { installationSetting } from "./installation-settings.ts";

/** One of the places where the platform runs. */
export interface Region {
  name: string;
  base_url: string;
  /** The signature service for the region. */
  sign_url: string;
  region: string;
  type: "GCP" | "CFAR";
}

const places: [name: string, region: string, type: Region["type"]][] = [
  ["United States", "us", "GCP"],
  ["Canada", "ca", "GCP"],
  ["Australia", "au", "GCP"],
  ["Europe", "eu-1", "CFAR"],
  ["Europe GCP", "eu", "GCP"],
  ["Build and Test", "na-1-dev", "CFAR"],
  ["North America", "na-1", "CFAR"],
];

/** The address of a region's services. */
export const regionAddress = (region: string): string =>
  installationSetting("REACT_APP_PLATFORM_DOMAIN").replace("//", `//${region}.api.`);

const signatureAddresses = new Map(
  installationSetting("REACT_APP_SIGN_URLS")
    .split(/\s+/)
    .map((entry) => entry.split(/=(.*)/, 2) as [string, string]),
);

/** Regions that share the signature service of another one. */
const sharedSignatures: Record<string, string> = { eu: "eu-1", "na-1": "na-1-dev" };

export const regions: Region[] = places.map(([name, region, type]) => ({
  name,
  base_url: regionAddress(region),
  sign_url: signatureAddresses.get(region) ?? signatureAddresses.get(sharedSignatures[region] ?? "") ?? "",
  region,
  type,
}));

/** The region whose code is a label of the address's host. */
export function regionOf(address: string): Region | undefined {
  const labels = URL.canParse(address) ? new URL(address).hostname.split(".") : [];
  return regions.find(({ region }) => labels.includes(region));
}
