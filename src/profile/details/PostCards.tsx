/*
 * Lets the user publish a story and shows the posts the user already has. The two cards do not
 * know each other: StoryCard calls onPost after a successful save, the parent raises its counter,
 * and InboxCard receives that as postCount and fetches again. Story texts live in the form state
 * until the server call has succeeded, while the inbox keeps no local copy and depends on the
 * fetch.
 */
import { mdiImageText } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { formatDateTime } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';
import { formatSocialFeedAction } from '../../social/feed/feedSentence.ts';
import { Form } from '../../ui/forms/Form.tsx';
import { LinkButton } from '../../ui/forms/LinkButton.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { TextField } from '../../ui/forms/TextField.tsx';
import { FeedItem } from '../../ui/friends/FeedItem.tsx';
import { useForm } from '../../ui/hooks/useForm.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { useUnsavedQuestion } from '../../ui/hooks/useUnsavedQuestion.ts';
import { FromServer } from '../../ui/layout/FromServer.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { fetchOwnFeed, publishStory } from '../posts.ts';
import css from './Profil.module.css';
import { Lines } from './ProgressStat.tsx';

/** The server refuses longer ones. */
const MAX_STORY_LENGTH = 10_000;
/**
 * Counted from the end of the list: of five comments, the third to the fifth are shown.
 */
const COMMENTS_SHOWN = 3;

/** `untitled` is for a page whose own title says what the card is. */
export function StoryCard({ onPost, untitled = false }: { onPost?: () => void; untitled?: boolean }) {
  const { t } = useTranslation();
  const form = useForm({ title: '', story: '' });
  // Both texts are joined before trimming, so one filled field is enough to count as unsaved,
  // while blanks alone are not. The submit below runs inside saving, which ties the running save
  // to this question.
  const { saving } = useUnsavedQuestion({ isUnsaved: `${form.texts.title}${form.texts.story}`.trim() !== '' });

  // Runs through form.send and returns true only after a successful save. Blank fields end in
  // form.refuse, and a failed call ends in undefined after an alert.
  async function publish() {
    // Collects the names of all blank fields, so both can be marked at once. A title of "Run" with
    // a story of two spaces gives only story.
    const empty = (['title', 'story'] as const).filter((name) => form.texts[name].trim() === '');
    if (empty.length > 0) {
      const body = t('profileScreen.storyMissingInfoBody');
      return form.refuse({ title: t('profileScreen.missingInfoTitle'), body, fields: empty });
    }
    try {
      // Awaited inside the try, so nothing below the catch runs unless the save succeeded. After a
      // failure the fields keep their texts, and the user can send them again.
      await publishStory(form.texts.title.trim(), form.texts.story.trim());
    } catch (error) {
      console.warn('[Profile] story not saved:', error);
      return void phone.dialogs.alert(t('profileDetail.storySaveFailedTitle'), t('profileDetail.tryAgain'));
    }
    // The fields are emptied before the parent and the user hear of the success, so the same story
    // does not stay in the form. The alert is not awaited and does not hold up the result.
    form.write({ title: '', story: '' });
    onPost?.();
    void phone.dialogs.alert(t('profileScreen.savedTitle'), t('profileScreen.storySavedBody'));
    return true;
  }

  return (
    <SectionCard title={!untitled && t('profileScreen.storyTitle')}>
      <Form form={form} onSubmit={() => saving(() => form.send(publish))}>
        <TextField
          {...form.field('title')}
          label={t('profileScreen.storyTitlePlaceholder')}
          dir="auto"
          autoComplete="off"
        />
        <TextField
          {...form.field('story')}
          label={t('profileDetail.storyBodyLabel')}
          placeholder={t('profileScreen.storyBodyPlaceholder')}
          dir="auto"
          lines={4}
          maxLength={MAX_STORY_LENGTH}
        />
        <RaisedButton wide type="submit" icon={mdiImageText} busy={form.isBusy} busyLabel={t('profileScreen.saving')}>
          {t('profileScreen.storyPublishButton')}
        </RaisedButton>
      </Form>
    </SectionCard>
  );
}

/** The user's own posts with their likes and comments. It loads again when `postCount` changes. */
export function InboxCard({ postCount }: { postCount?: number }) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  // There is nothing to read locally, so read gives null and the posts come from status.remote.
  // Passing postCount as the scope is what makes a new post trigger another load. Until posts
  // arrive, FromServer stands in their place; an empty array shows the empty text instead.
  const status = useScreenData({ read: async () => null, refresh: ({ id }) => fetchOwnFeed(id), scope: postCount });
  const posts = status.remote;
  return (
    <SectionCard title={t('profileScreen.socialInboxTitle')} hint={t('profileScreen.socialInboxBody')}>
      {!posts && <FromServer of={status} hasFailed={status.refreshError !== undefined} />}
      {posts?.length === 0 && <Lines lines={[t('profileScreen.socialInboxEmpty')]} />}
      {posts?.map((post) => (
        <div key={`${post.feed_type}-${post.feed_id}`} className={css.part}>
          <FeedItem
            when={formatDateTime(post.tarih)}
            sentence={formatSocialFeedAction(post, t)}
            meta={t('profileScreen.socialInboxMeta', {
              likes: post.begeni,
              comments: post.yorum_sayisi,
              points: post.puan,
            })}
            comments={post.yorumlar.slice(-COMMENTS_SHOWN)}
          >
            {post.yorumlar.length === 0 && <Lines lines={[t('profileScreen.socialInboxNoComment')]} />}
          </FeedItem>
        </div>
      ))}
      <LinkButton onClick={() => navigation.navigate('SosyalAkisEkrani')}>
        {t('profileScreen.socialInboxOpenFeed')}
      </LinkButton>
    </SectionCard>
  );
}
