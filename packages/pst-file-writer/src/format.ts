/** The parts of the format that reading and writing share. */
export { computePstCrc32 } from './binary/computePstCrc32.ts';
export { PST_PERMUTATIVE_ENCODE_TABLE, unpermuteInPlace } from './ndb/permutativeEncoding.ts';
