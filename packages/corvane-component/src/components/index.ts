export { Resizable, type ResizableProps, useIsMeasuring } from './resizable/Resizable.tsx';
