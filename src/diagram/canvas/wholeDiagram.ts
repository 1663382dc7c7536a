import { canvasState } from './canvasState';

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/**
 * Runs `capture` while every entity and line of the diagram is on the page. Otherwise boxes out of view are
 * missing there, and far away all of them are one picture.
 */
export async function withWholeDiagram<Result>(capture: () => Promise<Result>): Promise<Result> {
  canvasState.set({ isWhole: true });
  try {
    await nextFrame();
    await nextFrame();
    return await capture();
  } finally {
    canvasState.set({ isWhole: false });
  }
}
