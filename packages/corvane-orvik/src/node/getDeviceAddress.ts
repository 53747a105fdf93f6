import { networkInterfaces } from 'node:os';

const noAddress = '00:00:00:00:00:00';

/** The machine's first MAC address that isn't zero. Nothing sends it. */
export function getDeviceAddress(interfaces = networkInterfaces()): string {
  const addresses = Object.values(interfaces).flatMap((list = []) => list.map(({ mac }) => mac));
  return addresses.find((mac) => !/^0{1,2}([:-]0{1,2}){5}$/.test(mac)) ?? noAddress;
}
