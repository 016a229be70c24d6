/** The library brings no types. */
declare module "moddle-xml" {
  export class Reader {
    /**
     * With `lax`, content that the schema doesn't know gives a warning instead of a rejection.
     */
    constructor(options: { model: object; lax: boolean });
    fromXML(
      xml: string,
      rootType: string,
    ): Promise<{
      rootElement: unknown;
      /**
       * Keyed by the ids as the parser read them.
       */
      elementsById: Record<string, { id?: string }>;
      warnings: { message: string }[];
    }>;
  }

  export class Writer {
    constructor(options: { format: boolean });
    toXML(root: object): string;
  }
}
