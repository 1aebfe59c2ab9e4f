/**
 * Filters the reads of successive frames: a code passes once the read before had it too. About 1 % of single frames give
 * a wrong code with a valid check digit. Frames without a code do not count.
 */
export function confirmReads(): (values: string[]) => string[] {
  let previous: string[] = [];
  return (values) => {
    const confirmed = values.filter((value) => previous.includes(value));
    if (values.length > 0) previous = values;
    return confirmed;
  };
}
