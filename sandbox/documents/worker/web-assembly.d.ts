/** Missing in Node's types. */
declare namespace WebAssembly {
  function instantiate(bytes: ArrayBuffer): Promise<{ instance: { exports: unknown } }>;
}
