export * from './MailRepository.ts';
export * from './ManifestRepository.ts';
export type { MailItemStorage } from './mailItemStorage.ts';
export * from './searchTables.ts';
export * from './storageMail.ts';
