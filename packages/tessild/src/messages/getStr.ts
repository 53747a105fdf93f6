import { COLORS } from 'veldra-next';

const borderColors = ['#3D5BD9', '#8A5CF0', '#E36BC2', '#4FB3F5', '#3D5BD9'].join(', ');

/** The key frames of a border whose colors turn once in so many steps. Gradients can't be animated. */
export function getStr(num: number): string {
  const background = `linear-gradient(${COLORS.Background}, ${COLORS.Background}) padding-box`;
  return Array.from({ length: num + 1 }, (_, index) => {
    const gradient = `conic-gradient(from ${(index * 360) / num}deg, ${borderColors}) border-box`;
    return `
      ${(index * 100) / num}% { background: ${background}, ${gradient}; }
  `;
  }).join('\n');
}
