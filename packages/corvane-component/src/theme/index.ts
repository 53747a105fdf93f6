export * from './createAntdTheme.ts';
export * from './createKeptStyles.tsx';
export * from './KitThemeProvider.tsx';
