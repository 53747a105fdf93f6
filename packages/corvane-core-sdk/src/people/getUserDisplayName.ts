export function getUserDisplayName({ name, nickname }: { name: string; nickname?: string }) {
  return nickname ? `${name}(${nickname})` : name;
}
