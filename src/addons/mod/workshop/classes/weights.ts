/** How much an assessment can count. */
export const WEIGHTS: readonly number[] = Array.from({ length: 17 }, (_, weight) => weight);
