/** The process instances that run. */
export default function ProcessInstances() {
  return null;
}
