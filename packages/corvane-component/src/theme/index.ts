export * from './createAntdTheme.ts';
export * from './KitThemeProvider.tsx';
