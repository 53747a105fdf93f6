export * from './avatarScheme.ts';
export * from './createAvatarResolver.ts';
