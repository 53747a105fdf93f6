export { startPage } from './startPage.tsx';
