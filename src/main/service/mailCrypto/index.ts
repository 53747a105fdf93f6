export * from './createAccountMailCrypto.ts';
export * from './createMailCryptoFragment.ts';
export { refuseToEncrypt } from './encryptWebMailServerMaillData.ts';
export * from './initializeOLYMSDK.ts';
export type { PictureReference, ReadPicture } from './inlinePictures.ts';
export * from './loadSecurityMiddleware.ts';
export { refuseEncryptedMail } from './mailBodyCrypto.ts';
export * from './olymLogFiles.ts';
export * from './resolveMailCryptoFactoryDeps.ts';
