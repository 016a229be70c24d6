/** The reader that checks what we write. It brings no types of its own. */
declare module "bpmn-moddle" {
  export class BpmnModdle {
    fromXML(xml: string): Promise<{ rootElement: object; warnings: { message: string }[] }>;
    toXML(rootElement: object): Promise<{ xml: string }>;
  }
}
