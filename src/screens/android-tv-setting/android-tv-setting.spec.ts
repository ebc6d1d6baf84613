/*
 * Tests the TV settings page, its three sections and the pairing of TVs against a prepared
 * project. `openSections` gives each caller a device of its own, with sections that start from the
 * settings stored at that moment. Many tests then change the project or a second device behind a
 * section's back, and check that its next write still hits the right entry and spares the rest.
 * Results are mostly read from the project, not from the section.
 */
import { expect, it, vi } from 'vitest';
import { screenConfigOf, type SignageList, tvPath } from '#records/screens';
import { deviceOn, picked, shop, type TestProject, user } from '#testing';
import { annOn, cafeWith, storedCafe } from '../screens.fixture';
import { newList } from '../signage/lists';
import { TvDisplays } from '../tv';
import { AndroidTvSettingPage } from './android-tv-setting.page';
import { SignageSectionComponent } from './signage-section.component';
import { VoiceComponent } from './voice.component';
import { WaitBoardComponent } from './wait-board.component';

const image = (name: string) => ({ path: `cafe1/${name}`, url: `/${name}` });
const storedScreen = async (project: TestProject) => screenConfigOf(await storedCafe(project));

/**
 * The sections are made without the page around them, so their inputs stay as they were at opening
 * unless a test sets them anew.
 */
async function openSections(project: TestProject) {
  const device = await annOn(project);
  const { wait: waitBoard, voice, digitalSignage: digitalSignages } = await storedScreen(project);
  return {
    person: device.person,
    db: device.db,
    board: device.make(WaitBoardComponent, { shopkey: 'cafe1', waitBoard }),
    voice: device.make(VoiceComponent, { shopkey: 'cafe1', voice }),
    signage: device.make(SignageSectionComponent, { shopkey: 'cafe1', digitalSignages }),
  };
}

it("completes the shop's settings, pairs a TV by its pin, and gives it no board that is not set up", async () => {
  // The settings hold only a banner, so completing them has to add the other parts and keep the
  // image. The TV belongs to another shop, but ann is a member there as well, which is why she may
  // take it over.
  const project = await cafeWith(
    { configure: { screen: { wait: { images: [image('a')] } } } },
    { 'androidtv/x': { uuid: 'u1', pincode: '123456', shopkey: 'other' }, 'list/other': shop({ members: ['ann'] }) },
  );
  const device = await annOn(project);
  const { person } = device;
  const page = device.make(AndroidTvSettingPage);
  await page.ngOnInit();
  expect((await storedCafe(project)).configure?.screen).toMatchObject({
    wait: { images: [image('a')], icon: { path: '', url: '' } },
    voice: { option: { descript: 'A Type' }, customerMessage: '' },
    digitalSignage: [],
  });

  // Not awaited yet, because pairing stops at each question until the person answers: first the
  // way to connect, then the pin, then a name.
  const pairing = page.onConnectForAndroidTV();
  await person.tap('Pin Code');
  for (const text of ['123456', 'Window']) {
    await person.fill(text);
    await person.tap('Ok');
  }
  await pairing;
  // The list is filled by a subscription, so the new TV may appear a little after pairing has
  // ended.
  await expect
    .poll(() => page.connectTvList)
    .toMatchObject([{ data: { shopkey: 'cafe1', name: 'Window', connect_date: expect.any(String) } }]);

  // This shop has no `waitconfig`, so choosing Waiting must bring up the message and store NONE.
  await Promise.all([page.onDisplayMode(page.connectTvList[0]), person.tap('Waiting')]);
  expect(person.toasts).toEqual(['Waiting List 기능을 활성화 해주세요.']);
  expect(await project.db.get('androidtv/x')).toMatchObject({ display_mode: 'NONE' });
});

it('lets nobody sweep the pins', async () => {
  // Eve owns a shop with status 0 and is no member of the cafe. She is refused for both, so having
  // a shop of one's own is not enough to look up pins.
  const project = await cafeWith({}, { 'user/eve': user({ shopkey: 'new' }), 'list/new': shop({ uid: 'eve', status: 0 }) });
  const strangers = (await deviceOn(project, { uid: 'eve' })).get(TvDisplays);
  for (const shopkey of ['cafe1', 'new'])
    await expect(strangers.find(shopkey, '1')).rejects.toMatchObject({ code: 'functions/permission-denied' });
  const tvs = (await annOn(project)).get(TvDisplays);
  // Pins 0 to 59 make 60 lookups that find nothing. The next one is refused for the number of
  // tries, whatever its pin.
  for (let pin = 0; pin < 60; pin++) expect(await tvs.find('cafe1', String(pin))).toBeFalsy();
  await expect(tvs.find('cafe1', '60')).rejects.toMatchObject({ code: 'functions/resource-exhausted' });
});

it("gives nobody another shop's TV, by its pin, by its uuid or by a copy of it", async () => {
  const window = { uuid: 'u1', pincode: '123456', shopkey: 'other' };
  // Here the other shop is bob's and ann has no part in it, unlike in the pairing test above.
  const project = await cafeWith({}, { 'androidtv/window': window, 'list/other': shop({ uid: 'bob' }) });
  const device = await annOn(project);
  const tvs = device.get(TvDisplays);
  const refused = { code: 'functions/failed-precondition' };
  await expect(tvs.find('cafe1', '123456')).rejects.toMatchObject(refused);
  await expect(tvs.addAndroidTV('cafe1', 'u1', 'Mine')).rejects.toMatchObject(refused);
  // The call itself is not expected to fail on the device. What counts is that the project ends up
  // with the original TV alone, which may take a moment and is therefore polled.
  await device.db.set(tvPath('copy'), { uuid: 'u1' });
  await expect.poll(() => project.db.list({ collection: 'androidtv' })).toEqual([{ id: 'window', data: window }]);
});

it('stores a banner from one device and a voice from another, and ignores "photo.JPG"', async () => {
  const project = await cafeWith();
  // Both devices are opened before either writes, so each holds settings without the other's
  // change. Storing the whole screen from one of them would undo the other's part.
  const [one, other] = await Promise.all([openSections(project), openSections(project)]);
  await one.board.onUploadFileWithWaitBoardBanner(picked('photo.JPG'));
  await Promise.all([
    one.board.onUploadFileWithWaitBoardBanner(picked('a.b.png')),
    other.voice.onSetVoiceType(),
    other.person.tap('B Type'),
  ]);
  // The array must match in length too, so a stored "photo.JPG" would fail this. The dot inside
  // "a.b.png" has to survive in the path.
  expect(await storedScreen(project)).toMatchObject({
    wait: { images: [{ path: expect.stringMatching(/^cafe1\/WaitBoard\/Banner\/\d+_a\.b\.png$/) }] },
    voice: { option: { name: 'en-AU-Neural2-C' } },
  });
});

it('keeps the old icon when the new one is refused, and replaces one whose file is gone', async () => {
  // The icon is only named in the settings; no file is put in storage for it. The second
  // replacement must therefore succeed with no old file to delete.
  const project = await cafeWith({ configure: { screen: { wait: { icon: image('old') } } } });
  const { board, person } = await openSections(project);
  const replace = () => Promise.all([board.onUploadFileWithWaitBoardICon(picked('new.png')), person.tap('OK')]);
  const allow = project.refuse('file', '');
  await replace();
  // The upload is refused, so the settings must still point to the old icon, and the person must
  // hear of it.
  expect([(await storedScreen(project)).wait.icon, person.toasts]).toEqual([image('old'), [expect.stringContaining('not saved')]]);
  allow();
  await replace();
  expect((await storedScreen(project)).wait.icon.path).toMatch(/_new\.png$/);
});

it("deletes a banner from the waitlist's copies too", async () => {
  const [a, b] = [image('a'), image('b')];
  const project = await cafeWith({
    configure: { screen: { wait: { images: [b, a] } } },
    waitconfig: { bannerpath: [a.path, b.path], bannerurls: [a.url, b.url] },
  });
  const { board, person } = await openSections(project);
  await Promise.all([board.onDeleteWithWaitBoardBanner(b), person.tap('OK')]);
  expect(await storedCafe(project)).toMatchObject({
    configure: { screen: { wait: { images: [a] } } },
    waitconfig: { bannerpath: [a.path], bannerurls: [a.url] },
  });
});

it('deletes the signage list that was tapped, though the lists have moved under the question', async () => {
  const [a, b, c] = ['a', 'b', 'c'].map((name): SignageList => ({ ...newList(), images: [image(name)] }));
  const project = await cafeWith({ configure: { screen: { digitalSignage: [a, b, c] } } });
  const { signage, person } = await openSections(project);
  const deleting = signage.onDeleteDigitalSignage(1);
  // While the question is open, a disappears and b moves from 1 to 0 with a new duration. Position
  // 1 now holds c, and b no longer equals the copy the section has, yet b is the one that must go.
  await project.db.update('list/cafe1', { 'configure.screen.digitalSignage': [{ ...b, duration: 9000 }, c] });
  await Promise.all([deleting, person.tap('OK')]);
  expect((await storedScreen(project)).digitalSignage).toEqual([c]);
});

it('adds and deletes one empty list, and moves a banner by one place, when the answer is lost and the SDK asks again', async () => {
  const [a, b, c] = ['a', 'b', 'c'].map(image);
  const project = await cafeWith({ configure: { screen: { digitalSignage: [newList()], wait: { images: [a, b, c] } } } });
  const { signage, board, person, db } = await openSections(project);
  const transaction = db.transaction.bind(db);
  // Runs the work of each transaction twice and drops the first result, as when a commit went
  // through but its answer was lost. The work must notice that its change is already there.
  vi.spyOn(db, 'transaction').mockImplementation(async work => {
    await transaction(work);
    return transaction(work);
  });
  await board.onChangeNextIndex(a);
  // Applied twice, the move would end in b, c, a.
  expect((await storedScreen(project)).wait.images).toEqual([b, a, c]);
  await signage.onAddDigitalSignage();
  // One list was there and one is added; a blind repeat would make three.
  expect((await storedScreen(project)).digitalSignage).toHaveLength(2);
  for (const left of [1, 0]) {
    // No parent renews the input here, so the section is given the stored lists by hand before
    // each deletion. The two lists are equal at first, so their content cannot tell which was
    // meant, and still just one may go each time.
    signage.digitalSignages = (await storedScreen(project)).digitalSignage;
    await Promise.all([signage.onDeleteDigitalSignage(0), person.tap('OK')]);
    expect((await storedScreen(project)).digitalSignage).toHaveLength(left);
  }
  // One message for each adding or deleting, though its work ran twice. The move gives none.
  expect(person.toasts).toEqual(['추가 되었습니다.', '삭제 되었습니다.', '삭제 되었습니다.']);
});

it('takes a TV from the list that had it, and no duration under a second', async () => {
  const project = await cafeWith({ configure: { screen: { digitalSignage: [{ ...newList(), uuid: 'u1', name: 'Door' }, newList()] } } });
  const { signage, person } = await openSections(project);
  signage.connectTvList = [{ id: 'x', data: { uuid: 'u1', name: 'Door' } }];
  // Too short, so it must not be stored: the second list is expected below with the duration of a
  // new one.
  await signage.onSetDigitalSignageDuration(1, '5');
  await Promise.all([signage.onSetDigitalSignageUUID(1), person.tap('Door')]);
  // The first list loses both uuid and name and equals a new one again, so the TV belongs to one
  // list at a time.
  expect((await storedScreen(project)).digitalSignage).toEqual([newList(), { ...newList(), uuid: 'u1', name: 'Door' }]);
});
