/** What documents of each kind say. */
export const prose = {
  report: [
    "The policyholder reports that the damage happened on the way to work. The road was wet and visibility was good. Another vehicle was involved; its driver left name and address.",
    "The police took the accident down. Nobody was injured. Both vehicles could be driven away from the road, one of them was towed later the same day.",
    "The policyholder confirms that the statements are complete and true, and agrees that the insurer asks the workshop and the police for their records.",
  ],
  estimate: [
    "The bumper, the left headlight and the fender must be replaced. The hood can be repaired. All parts that are renewed get the original paint in three layers.",
    "The calibration of the driver assistance systems is included. Delivery times for the parts are five to eight working days, the work itself takes three days.",
    "This estimate is binding until the date given above. Hidden damage that shows only after disassembly is estimated separately and needs a new release.",
  ],
  opinion: [
    "The damage pattern fits the described course of events. The height of the marks matches the bumper of the other vehicle, and the paint residue has its color.",
    "Older damage was found on the right rear door. It has nothing to do with this event and is left out of the calculation.",
    "The value of the vehicle before the event is well above the cost of repair, so that a repair makes economic sense.",
  ],
  letter: [
    "Thank you for the documents that you sent us. We have checked your claim and want to inform you about the result.",
    "The insured event is covered by your policy. We pay the amount shown above, less the agreed deductible, to the account that you named.",
    "If you have questions, please mention the claim number. Our clerks are there for you from Monday to Friday between eight and six.",
  ],
  invoice: [
    "We charge the services listed above as ordered. Please transfer the amount within thirty days, naming the invoice number.",
    "The services were carried out in full on the day given above. The amount includes the statutory value added tax.",
  ],
  policy: [
    "Insurance is provided for the risks named above, under the general conditions in the version that holds when the policy begins.",
    "The policy is extended by a year each time unless one of the parties gives notice three months before it ends.",
    "The policyholder must report each insured event without delay and do everything reasonable that keeps the damage small.",
  ],
  minutes: [
    "All open points of the last meeting were closed. The number of claims is level with the same quarter of last year, the average cost has risen by four percent.",
    "Two processes were sampled. In both, the second pair of eyes had checked each payout above the limit, and the records were complete.",
    "The next meeting looks at claims that stay open for more than ninety days.",
  ],
} satisfies Record<string, string[]>;

/**
 * Derived from the keys, so a new kind of document added above is accepted as a sample's topic
 * without a change here. `satisfies` checks that each entry is a list of strings but keeps the
 * literal keys; annotating the constant as a record of strings would widen this type to any
 * string, and a misspelled topic would then compile. The makers of letters and Word files look
 * texts up by topic with no fallback, so they rely on this check. For example, "policy" is a
 * topic, while "policies" is an error.
 */
export type Topic = keyof typeof prose;
