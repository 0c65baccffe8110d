/** Play shows its messages where there is a page to show them on; in plain Node this stands in for none. */
export function withoutPage<Result>(work: () => Result): Result {
  const { document } = globalThis;
  Object.assign(globalThis, { document: { getElementById: () => null } });
  try {
    return work();
  } finally {
    Object.assign(globalThis, { document });
  }
}
