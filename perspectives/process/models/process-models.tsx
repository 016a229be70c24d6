/** The process models of the tenant. */
export default function ProcessModels() {
  return null;
}
