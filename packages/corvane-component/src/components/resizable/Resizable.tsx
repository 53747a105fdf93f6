import {
  type CSSProperties,
  createContext,
  type ReactElement,
  type Ref,
  useContext,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import type { DataStep } from './applySteps.ts';
import { observeResize } from './observeResize.ts';
import { searchFittingData } from './searchFittingData.ts';

export interface ResizableProps<Data> {
  /** The data value to start from. */
  initialData: Data;
  shrinkData: DataStep<Data>;
  growData: DataStep<Data>;
  renderData: (data: Data) => ReactElement;
  /** Style of the visible container, which is as wide as its parent allows. */
  containerStyle?: CSSProperties;
  /** Points to the visible container. */
  ref?: Ref<HTMLDivElement>;
}

const ContainerStyle: CSSProperties = {
  width: '100%',
  minWidth: 0,
  overflow: 'clip',
  overflowClipMargin: 4,
  whiteSpace: 'nowrap',
};

const MeasuringStyle: CSSProperties = {
  position: 'fixed',
  top: -9999,
  left: 0,
  width: 'max-content',
  visibility: 'hidden',
  pointerEvents: 'none',
};

const MeasuringContext = createContext(false);

/** Tells content of a `Resizable` that it is being measured: it must then not animate its width. */
export const useIsMeasuring = () => useContext(MeasuringContext);

const getDimension = (element: Element) => element.getBoundingClientRect().width;

/**
 * Shows as much of its data as fits the width it has. Memoise the data properties: a new one
 * starts a new search.
 */
export function Resizable<Data>(props: ResizableProps<Data>) {
  const { initialData, shrinkData, growData, renderData, containerStyle, ref } = props;
  const source = useMemo(
    () => ({ initialData, shrinkData, growData, renderData }),
    [initialData, shrinkData, growData, renderData],
  );
  // Data is only ever rendered by the functions that it came from: others may not know it.
  const [shown, setShown] = useState({ source, data: initialData });
  const [candidate, setCandidate] = useState<{
    source: typeof source;
    search: ReturnType<typeof searchFittingData<Data>>;
    data: Data;
  }>();
  const container = useRef<HTMLDivElement>(null);
  const measuring = useRef<HTMLDivElement>(null);
  const fittedWidth = useRef(0);
  useImperativeHandle<HTMLDivElement | null, HTMLDivElement | null>(ref, () => container.current);

  const startSearch = (from: typeof shown) => {
    const search = searchFittingData(from.data, from.source.shrinkData, from.source.growData);
    search.next();
    setCandidate({ ...from, search });
  };

  const followWidth = useEffectEvent(() => {
    if (container.current && getDimension(container.current) !== fittedWidth.current) {
      startSearch(shown);
    }
  });
  useEffect(
    () => (container.current ? observeResize(container.current, followWidth) : undefined),
    [],
  );

  // Until a page's font has arrived, texts are measured in another one.
  const measureAgain = useEffectEvent(() => startSearch(shown));
  useEffect(() => {
    const { fonts } = document;
    const handleFonts = () => measureAgain();
    fonts.addEventListener('loadingdone', handleFonts);
    return () => fonts.removeEventListener('loadingdone', handleFonts);
  }, []);

  const startOver = useEffectEvent(startSearch);
  useLayoutEffect(() => startOver({ source, data: source.initialData }), [source]);

  // Each pass renders one candidate and reads the layout once; all passes run before the paint.
  useLayoutEffect(() => {
    if (!candidate || !container.current || !measuring.current) return;
    const room = getDimension(container.current);
    fittedWidth.current = room;
    const isHidden = room === 0;
    const next = isHidden
      ? { done: true as const, value: candidate.data }
      : candidate.search.next(getDimension(measuring.current) <= room);
    if (next.done) {
      setShown({ source: candidate.source, data: next.value });
      setCandidate(undefined);
    } else {
      setCandidate({ ...candidate, data: next.value });
    }
  }, [candidate]);

  const shownContent = useMemo(() => shown.source.renderData(shown.data), [shown]);
  return (
    <div ref={container} style={{ ...ContainerStyle, ...containerStyle }}>
      {shownContent}
      {candidate && (
        <div ref={measuring} style={MeasuringStyle}>
          <MeasuringContext value={true}>
            {candidate.source.renderData(candidate.data)}
          </MeasuringContext>
        </div>
      )}
    </div>
  );
}
