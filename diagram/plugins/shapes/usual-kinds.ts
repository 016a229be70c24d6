/** What can follow a shape at one click. Kinds that a stencil set lacks are passed over. */
export const usualKinds = ["UserTask", "ExclusiveGateway", "EndNoneEvent", "TextAnnotation"];
