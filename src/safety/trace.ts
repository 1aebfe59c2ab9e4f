// Diagnostic lines hold counts, times, modes and ids: never a phone number, a name, a message or a position.

type Fields = Record<string, string | number | boolean | undefined>;

export const traceEmergency = (event: string, fields: Fields = {}) =>
  console.debug(`[AcilDurumTrace] ${event}`, JSON.stringify(fields));

export const traceDetection = (line: string) => console.debug(`[DusmeTrace] ${line}`);
