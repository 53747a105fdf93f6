export * from './ThemeStateProvider.tsx';
export * from './themes.ts';
