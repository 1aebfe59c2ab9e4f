/*
 * Sends meal photos and product barcodes over HTTP to a test server whose AI model is scripted:
 * `says` and `choice` set its next answer, and `asked` records what reached it. Two more servers
 * stand beside the main one, one that waits just 50 ms for the model and one with no model
 * configured. The script is reset before each test, but the learnt foods stay in the database. The
 * first test therefore counts on an empty table, and a later one compares with what it found at
 * its start.
 */
import { once } from 'node:events';
import { request } from 'node:http';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { aMealAnswer, startModel } from '../testing/standIns.ts';
import { startServer } from '../testing/testServer.ts';

const model = await startModel();
afterAll(model.stop);
const server = await startServer(model.settings);
const impatient = await startServer({ ...model.settings, aiTimeoutMs: 50 });
const withoutModel = await startServer();
// The fields are replaced on the same object, because the running model reads its script from
// there.
beforeEach(() => void Object.assign(model, { says: aMealAnswer(), choice: {}, asked: [] }));

/**
 * The bytes are ff d8 ff ff and so on: the first three are all that the call checks, so a photo of
 * any size can be made without a real picture.
 */
const jpeg = (bytes = 100) => new Uint8Array(bytes).fill(0xff).fill(0xd8, 1, 2);

async function sendPhoto(photo = jpeg(), where = server) {
  const body = new FormData();
  body.set('photo', new Blob([photo]), 'meal-photo.jpg');
  const headers = { Authorization: `Bearer ${(await where.member()).token}`, 'Accept-Language': 'tr' };
  const response = await fetch(`${where.url}/ai/food-calorie-estimate`, { method: 'POST', headers, body });
  // An estimate is learnt in the background, after the answer has gone out. Without this wait a
  // test could read the table too early.
  await where.settled();
  return { status: response.status, body: await response.json() };
}
const learnt = () => server.db.selectFrom('learntFoods').selectAll().execute();

test('a photo goes to the model, and estimates of one food are averaged', async () => {
  model.says = aMealAnswer({ food: 'Izgara Köfte', calories: 400 });
  const { body } = await sendPhoto();
  expect(body.result).toMatchObject({ food: 'Izgara Köfte', calories: 400, model: 'vision-1', isEstimated: false });
  expect(model.asked[0]?.authorization).toBe('Bearer model-key');
  expect(JSON.parse(model.asked[0]?.body ?? '')).toMatchObject({
    model: 'vision-1',
    response_format: { type: 'json_schema' },
    messages: [
      {
        content: [
          { text: expect.stringContaining('in Turkish') },
          { image_url: { url: `data:image/jpeg;base64,${Buffer.from(jpeg()).toString('base64')}` } },
        ],
      },
    ],
  });

  // This covers a fenced answer and another spelling at once. Both names give the slug
  // "izgara-kofte", so the mean moves from 400 to 400 + (501 - 400) / 2 = 450.5.
  model.says = `\`\`\`json\n${JSON.stringify(aMealAnswer({ food: 'ızgara kofte', calories: 501, notes: 'Two.' }))}\n\`\`\``;
  await sendPhoto();
  expect(await learnt()).toMatchObject([
    { foodSlug: 'izgara-kofte', sampleCount: 2, averageCalories: 450.5, latestNotes: 'Two.' },
  ]);
});

test.each([
  { why: 'prose', says: 'Looks tasty!', code: 'SyntaxError' },
  { why: 'impossible calories', says: aMealAnswer({ calories: 1e9 }), code: 'ZodError' },
  { why: 'no food', says: aMealAnswer({ isFood: false }) },
  { why: 'cut off', choice: { finish_reason: 'length' }, code: 'ZodError' },
  {
    why: 'a refusal',
    choice: { message: { content: JSON.stringify(aMealAnswer()), refusal: 'No.' } },
    code: 'ZodError',
  },
])('no result is made up, and nothing learnt, from $why', async ({ why: _, code, ...answer }) => {
  // What is left of a case after `why` and `code` is the model's script, so it can be assigned to
  // the model as it is.
  const before = await learnt();
  server.logged.length = 0;
  Object.assign(model, answer);
  expect(await sendPhoto()).toMatchObject({ status: 422, body: { success: false } });
  expect(await learnt()).toEqual(before);
  // A refusal that has a cause logs the cause's code. The one for a picture without food has none,
  // so nothing is logged.
  expect(server.logged.map((line) => JSON.parse(line).err.code)).toEqual(code ? [code] : []);
  // The message of a JSON syntax error can quote the text it failed on, so the log must hold the
  // code and not the message.
  expect(server.logged.join()).not.toContain('tasty');
});

test('a photo of 12 MB, no photo, no model and a silent model are refused', async () => {
  expect((await sendPhoto(jpeg(12e6))).status).toBe(413);
  expect((await sendPhoto(new Uint8Array(100))).status).toBe(400);
  expect((await sendPhoto(jpeg(), withoutModel)).status).toBe(404);
  // The three refusals above come before the model is asked. The 5 MB photo below is under the
  // limit of 10 MiB and passes.
  expect(model.asked).toEqual([]);
  expect((await sendPhoto(jpeg(5e6))).status).toBe(200);
  model.says = null;
  expect((await sendPhoto(jpeg(), impatient)).status).toBe(504);
});

test('a stranger is refused before the photo is read, and forms without a photo count as questions', async () => {
  const upload = request(`${server.url}/ai/food-calorie-estimate`, {
    method: 'POST',
    headers: { 'Content-Type': 'multipart/form-data; boundary=x', 'Content-Length': 10_000_000 },
  });
  // Sends the headers alone. The body they announce never follows, so an answer can only come from
  // a check that does not wait for it. Its 10,000,000 bytes are below the limit, which rules out a
  // 413.
  upload.flushHeaders();
  const [{ statusCode }] = await once(upload, 'response');
  upload.destroy();
  expect(statusCode).toBe(401);

  const { post } = await server.member();
  const statuses = new Set<number>();
  // These are 61 tries for a limit of 60. A set keeps the order of first insertion, so the result
  // also shows that 429 did not come before 400.
  for (let i = 0; i <= 60; i++) statuses.add((await post('/ai/food-calorie-estimate', {})).status);
  expect([...statuses]).toEqual([400, 429]);
});

test('a draft passes on what is known, and a product that the model cannot name gets none', async () => {
  const nutrients = { fat: 1, sugar: 2, protein: 3, carbohydrate: 4, fiber: 5, sodium: 0.1, saturatedFat: 1 };
  const draft = { ...aMealAnswer(), ...nutrients, name: 'Bar', amount: '30 g', vitaminMineralSummary: '' };
  const member = await server.member();
  const ask = () => member.post('/ai/barcode-nutrition-draft', { barcode: '4006381333931', name: 'Muesli bar' });
  model.says = draft;
  expect((await ask()).body.result).toMatchObject({ ...nutrients, ingredientsText: 'red lentils, bread, butter' });
  expect(model.asked[0]?.body).toContain('Muesli bar');
  // The blank name passes the shape, which asks for any string, and becomes empty when it is
  // trimmed.
  model.says = { ...draft, name: ' ' };
  expect((await ask()).status).toBe(422);
});
