/**
 * The longest time that `setTimeout` accepts, in milliseconds. With a longer one, it would call the function at once.
 */
const LONGEST = 2 ** 31 - 1;

/** Calls a function at a given time, which can be any time ahead. Answers a function that cancels this. */
export function runAt(time: number, run: () => void): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const wait = (): void => {
    const left = time - Date.now();
    // times in the past count as 0, as `setTimeout` would take a large negative number for a positive one
    timer = left > LONGEST ? setTimeout(wait, LONGEST) : setTimeout(run, Math.max(left, 0));
  };
  wait();

  return () => clearTimeout(timer);
}
