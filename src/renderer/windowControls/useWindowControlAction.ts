import { useEffect, useState } from 'react';
import { norvo } from '../norvo.ts';

const { currentWindow } = norvo;
const operations = {
  maximize: () => void currentWindow.maximize(),
  unmaximize: () => void currentWindow.unmaximize(),
  minimize: () => void currentWindow.minimize(),
  close: () => void currentWindow.close(),
};

export function useWindowControlAction() {
  const [isMaximized, setIsMaximized] = useState(false);

  useEffect(() => {
    // After a failure, the next event corrects the state.
    currentWindow.isMaximized().then(setIsMaximized, () => undefined);
    const stopMaximize = currentWindow.on('maximize', () => setIsMaximized(true));
    const stopUnmaximize = currentWindow.on('unmaximize', () => setIsMaximized(false));
    return () => {
      stopMaximize();
      stopUnmaximize();
    };
  }, []);

  return { isMaximized, ...operations };
}
