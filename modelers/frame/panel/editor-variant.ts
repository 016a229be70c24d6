/** Everything in which the property editors of one modeler differ from those of another. */
export interface EditorVariant {
  /** What labels call the model, such as "Process". */
  readonly subject: string;
  /** By property type: the summary of an empty value, in place of the prompt to add one. */
  readonly emptySummaries: Readonly<Record<string, string>>;
  /** Data objects and form properties. */
  readonly typedRows: {
    /** A data object needs a name, a form property an id. */
    readonly isValidated: boolean;
    readonly offersCurrency: boolean;
    /** A new row has the empty text as its value, and a change of type resets it. */
    readonly resetsValue: boolean;
    /** The data objects of forms can be neither changed nor removed. */
    readonly locksFormData: boolean;
  };
  /** With it, execution listeners and lifecycle listeners are one kind, which listens to changes of state. */
  readonly lifecycleListeners?: {
    /** The class through which the engine runs a listener's script. */
    readonly scriptClass: string;
  };
  readonly eventListeners: {
    /** Suggestions. Any other name can be typed. */
    readonly events: readonly string[];
    /** The values of `rethrowType`, in the order of the menu. */
    readonly rethrowTypes: readonly string[];
    /** Errors show in the modeler even if the host shows errors itself. */
    readonly ownsErrors: boolean;
    /** The popup's element id, for hosts' stylesheets. */
    readonly popupId: string;
  };
  /** The member in the first column of an event's out parameters. */
  readonly firstOutParameterColumn: "eventName" | "variableName";
  readonly assignment: {
    /** Without it, the outcomes stand below the participants. */
    readonly hasOutcomesTab: boolean;
    /** Several rows can be added, and are numbered. Otherwise there are several only if they were stored. */
    readonly addsParticipants: boolean;
    /** A task without an assignment opens with a blank participant, so its outcomes can be edited. */
    readonly startsWithBlankRow: boolean;
  };
  readonly authentication: {
    /** `useCurrentAuthToken` and `useConnectionAuthToken` are stored also when they are false. */
    readonly writesBothFlags: boolean;
    /** A connection has a type and a user id besides its name. */
    readonly hasConnectionTypes: boolean;
  };
  /** The operations of a content task, in the order of the menu. */
  readonly contentOperations: readonly string[];
  readonly signature: {
    /** The properties that every operation shows. */
    readonly commonFields: readonly string[];
    /** A signer has a `type` and may be a group. */
    readonly hasGroups: boolean;
    /** The signers may come from a variable. */
    readonly offersVariable: boolean;
    /** Recipients and message are the steps of a wizard rather than tabs. */
    readonly isWizard: boolean;
    /** A document has an events callback URL and an external id. */
    readonly hasCallback: boolean;
  };
  readonly taskNature: {
    /** The value has `shareComments`. */
    readonly sharesComments: boolean;
    /** Tasks inside containers can be linked too. */
    readonly linksNestedTasks: boolean;
  };
  /** Replaces the line that a "mandatoryinfo" property makes of its title. The asterisk is highlighted. */
  readonly mandatoryInfo?: string;
}
