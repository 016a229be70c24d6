// The module that foreign pages import. It has no tag: a host makes an `Editor` on an element of its own.
export * from "#diagram/core";
export * from "#diagram/editor";
export * from "#diagram/erdf";
export * from "#diagram/plugins";
export * from "#diagram/shapes";
export * from "#diagram/standalone";
export * from "#diagram/stencilsets";
export * from "#diagram/view";
