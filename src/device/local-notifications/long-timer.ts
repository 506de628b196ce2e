/** A longer time makes `setTimeout` fire at once, in milliseconds. */
const LONGEST = 2 ** 31 - 1;

/** Runs a function at a time, however far away. Answers a function that stops it. */
export function runAt(time: number, run: () => void): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const wait = (): void => {
    const left = time - Date.now();
    timer = left > LONGEST ? setTimeout(wait, LONGEST) : setTimeout(run, Math.max(left, 0)); // a large negative one wraps round
  };
  wait();

  return () => clearTimeout(timer);
}
