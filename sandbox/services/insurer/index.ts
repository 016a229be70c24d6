/*
 * Answers lookups of insurance policies from a fixed list in memory. Nothing is stored, so the
 * answers are the same after every restart.
 */
import { HttpError, type ServiceFactory } from "#sandbox/kernel";

/** Policies of the sample company. */
const policies = [
  policy("NW-77120934", "T. Brandt", "Motor Plus", 300, "2031-03-31"),
  policy("NW-40218857", "P. Albers", "Motor Basic", 500, "2030-12-31"),
  policy("NW-51903366", "H. Jessen", "Home", 150, "2029-08-31"),
  policy("NW-66471200", "S. Kruse", "Liability", 0, "2030-06-30"),
];

/**
 * Must stay a function declaration: the list above calls it while the module loads, which works
 * only because declarations are hoisted.
 */
function policy(policyNumber: string, holder: string, product: string, excess: number, validTo: string) {
  return { policyNumber, holder, product, excess, validTo };
}

/** A system of the sample company itself, which its processes ask. */
export const insurer: ServiceFactory = () => ({
  name: "insurer",
  routes: [
    {
      method: "GET",
      path: "/insurer/policies/:number",
      open: true,
      // The number must match exactly, including case and the "NW-" prefix. Otherwise the caller
      // gets a 404 with a code it can test for.
      answer({ params: { number } }) {
        const found = policies.find(({ policyNumber }) => policyNumber === number);
        if (found) return { status: 200, body: found };
        throw new HttpError(404, `There is no policy ${number}`, { errorCode: "POLICY_NOT_FOUND" });
      },
    },
  ],
});
