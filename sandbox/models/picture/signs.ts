/** Small drawings that tell what a step is: in the corner of a task of 16, in the middle of events and gateways. */
export const signs: Record<string, string> = {
  UserTask: "M8 7.5A3 3 0 1 0 7.9 7.5ZM2 15C2 11 5 9.5 8 9.5S14 11 14 15Z",
  ScriptTask: "M3 2H13V14H3ZM5.5 5.5H10.5M5.5 8H10.5M5.5 10.5H9",
  ServiceTask:
    "M8 5A3 3 0 1 0 8.1 5ZM8 1V3M8 13V15M1 8H3M13 8H15M3 3L4.5 4.5M11.5 11.5L13 13M13 3L11.5 4.5M4.5 11.5L3 13",
  HttpTask: "M8 1.5A6.5 6.5 0 1 0 8.1 1.5ZM1.5 8H14.5M8 1.5C4 6 4 10 8 14.5C12 10 12 6 8 1.5",
  MailTask: "M1.5 3.5H14.5V12.5H1.5ZM1.5 3.5L8 8.5L14.5 3.5",
  SendTask: "M1.5 3.5H14.5V12.5H1.5ZM1.5 3.5L8 8.5L14.5 3.5",
  ReceiveTask: "M1.5 6L8 1.5L14.5 6V14H1.5ZM1.5 6L8 10L14.5 6",
  CMSContentTask: "M1.5 3H6L7.5 5H14.5V13H1.5Z",
  SignatureTask: "M2 14H14M3 11L10.5 3.5L12.5 5.5L5 13L2.5 13.5Z",
  TesselCaptureTask: "M2 5V2H5M11 2H14V5M14 11V14H11M5 14H2V11M5 5H11V11H5Z",
  DecisionTask: "M2 3H14V13H2ZM2 6.5H14M6 6.5V13",
  CallActivity: "M3 3H13V13H3ZM8 5.5V10.5M5.5 8H10.5",

  ExclusiveGateway: "M15 15L25 25M25 15L15 25",
  ParallelGateway: "M20 13V27M13 20H27",
  InclusiveGateway: "M20 13A7 7 0 1 0 20.1 13Z",
  EventBasedGateway: "M20 11A9 9 0 1 0 20.1 11ZM20 15L24.5 18.5L23 24H17L15.5 18.5Z",

  Timer: "M15 7.5A7.5 7.5 0 1 0 15.1 7.5ZM15 10.5V15H18.5",
  Message: "M8.5 10.5H21.5V19.5H8.5ZM8.5 10.5L15 15.5L21.5 10.5",
  Signal: "M15 8L21.5 19H8.5Z",
  Error: "M8.5 21L12 9.5L17 15L21.5 9L18 20.5L13 15Z",
  Escalation: "M15 7.5L20 21L15 16L10 21Z",
  Conditional: "M10 8.5H20V21.5H10ZM12.5 12H17.5M12.5 15H17.5M12.5 18H17.5",
  Compensation: "M14.5 10.5V19.5L8 15ZM21 10.5V19.5L14.5 15Z",
  Terminate: "M15 9A6 6 0 1 0 15.1 9Z",
};
