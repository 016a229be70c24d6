export default function AppConfigScreen() {
  return <p>App Config</p>;
}
