export type * from './SignatureListReactiveModel.ts';
export type {
  PersonalSignatureEntry,
  SignatureDefaultChange,
  SignatureEntry,
  SignatureSourceType,
} from './signatureEntries.ts';
