export default function FindBar() {
  return null;
}
