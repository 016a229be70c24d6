export const appTitle = "KZR Lumetry";

export const windowTitle = (version: string): string => `${appTitle} - v${version}`;
