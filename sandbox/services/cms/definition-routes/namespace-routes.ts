/*
 * Lists, creates and deletes the namespaces that definitions are grouped in. The routes work on
 * the definitions of the caller's own subscription, where a namespace is stored under its name.
 * Creation keeps both name and prefix unique, and deletion is refused while a type or trait still
 * refers to the namespace.
 */
import { bodyFields, HttpError, type Route } from "#sandbox/kernel";
import { plainFields } from "#sandbox/services/filter";
import type { Namespace } from "../definitions/definition.ts";
import { json, listAnswer } from "../list.ts";
import type { Subscriptions } from "../subscription.ts";
import { readName, readText } from "./reading.ts";

const ALL = "/cms/namespaces";

export function namespaceRoutes(subscriptions: Subscriptions): Route[] {
  return [
    {
      method: "GET",
      path: ALL,
      answer: (call) =>
        listAnswer(
          call,
          subscriptions.of(call.caller).definitions.namespaces.values(),
          plainFields<Namespace>({ name: "string", display_name: "string", prefix: "string" }),
          (namespace) => view(namespace, call.origin),
        ),
    },
    {
      method: "POST",
      path: ALL,
      async answer(call) {
        const { namespaces } = subscriptions.of(call.caller).definitions;
        const given = await bodyFields(call);
        const name = readName(given);
        const namespace = {
          name,
          display_name: readText(given, "display_name", name),
          prefix: readName(given, "prefix"),
        };
        // The prefix has to be unique too, because it starts the id of a definition. If a second
        // namespace also had the prefix hb, a type ship in either would get the id hb_ship.
        const duplicate = [...namespaces.values()].find(
          (other) => other.name === name || other.prefix === namespace.prefix,
        );
        if (duplicate) {
          throw new HttpError(409, `The namespace ${duplicate.name} has the same name or prefix`, {
            errorCode: "NAME_EXISTS",
          });
        }
        namespaces.put(name, namespace);
        return json(201, view(namespace, call.origin));
      },
    },
    {
      method: "DELETE",
      path: `${ALL}/:name`,
      answer({ caller, params: { name = "" } }) {
        const { namespaces, types, traits } = subscriptions.of(caller).definitions;
        if (!namespaces.get(name)) {
          throw new HttpError(404, `There is no namespace ${name}`, { errorCode: "NAMESPACE_NOT_FOUND" });
        }
        // Definitions refer to their namespace by name, and deleting it would leave them pointing
        // at nothing. The first one found is named in the error, types before traits.
        const user = [...types.values(), ...traits.values()].find(({ namespace }) => namespace === name);
        if (user) {
          throw new HttpError(409, `The namespace ${name} holds ${user.id}`, {
            errorCode: "DEFINITION_IN_USE",
          });
        }
        namespaces.delete(name);
        return { status: 204 };
      },
    },
  ];
}

function view(namespace: Namespace, origin: string) {
  // The name doubles as the id and as the last part of the self link, so that link is the address
  // which the DELETE route answers.
  return {
    id: namespace.name,
    ...namespace,
    _links: { self: { href: `${origin}${ALL}/${namespace.name}` } },
  };
}
