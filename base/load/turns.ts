/**
 * For what is read before it opens: the one that was asked for last opens, also when its answer isn't the last to arrive. The
 * result is called for each request, and gives a function that tells whether no other one has followed.
 */
export function createTurns(): () => () => boolean {
  let latest = 0;
  return () => {
    latest += 1;
    const turn = latest;
    return () => turn === latest;
  };
}
