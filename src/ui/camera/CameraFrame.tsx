/*
 * Picks a view by the state of the camera permission and, once granted, runs the live picture.
 * `CameraFrame` handles waiting, asking and a missing camera; `LiveView` opens the camera when it
 * mounts, closes it when it unmounts, and in between scans for codes or takes photos. Any access
 * other than `granted` removes `LiveView` from the tree, and that is what closes the camera.
 * Scanning and the shutter both wait for the camera to report that it is ready.
 */
import { mdiCamera, mdiCameraOff, mdiCameraOutline } from '@mdi/js';
import { clsx } from 'clsx';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type CameraView, type CodeType, phone } from '../../phone/index.ts';
import { RaisedButton } from '../forms/RaisedButton.tsx';
import { useBusy } from '../hooks/useBusy.ts';
import { EmptyState } from '../layout/EmptyState.tsx';
import { Icon } from '../layout/Icon.tsx';
import { LoadingState } from '../layout/LoadingState.tsx';
import { Spinner } from '../layout/Spinner.tsx';
import css from './CameraFrame.module.css';
import { useCameraAccess } from './useCameraAccess.ts';

interface ViewProps {
  /** Shows a shutter button. `onTaken` gets the JPEG's address in `phone.files`. */
  photo?: { onTaken: (uri: string) => void; temporary?: boolean; longSide?: number };
  /** Scans for codes. After one is reported, all are ignored for `pauseMs`. */
  scan?: { types: readonly CodeType[]; onCode: (value: string) => void; pauseMs: number };
  /** A line over the picture. */
  hint?: string;
  /** Wide for barcodes, tall for pages. */
  shape?: 'square' | 'wide' | 'tall';
}

interface CameraFrameProps extends ViewProps {
  /** Asks for the permission when the screen opens. Otherwise a button does. */
  asksAtOnce?: boolean;
  /** Why the camera is needed; shown while it is not allowed. */
  reason: string;
  /** What to do on a phone without a camera. */
  missingText?: string;
}

/**
 * The back camera with its permission and error views. It is open only while its screen has the focus and the app is
 * in front. To retake a photo, render it again.
 */
export function CameraFrame({ asksAtOnce = false, reason, missingText, ...view }: CameraFrameProps) {
  const { t } = useTranslation();
  const { access, request } = useCameraAccess(asksAtOnce);
  // Serves as the key of `LiveView`. Raising it mounts a new one, which starts from `starting` and
  // opens the camera again.
  const [attempt, setAttempt] = useState(0);

  if (access === 'granted') return <LiveView key={attempt} {...view} onRetry={() => setAttempt(attempt + 1)} />;
  // Keeps the frame and shape of the live view, so the layout holds its place while the picture is
  // replaced by a loading text.
  if (access === 'checking' || access === 'paused') {
    return (
      <div className={clsx(css.frame, css[view.shape ?? 'square'])}>
        <LoadingState showLabel label={t(access === 'paused' ? 'photo.cameraPreparing' : 'photo.permissionChecking')} />
      </div>
    );
  }

  const openSettings = () =>
    phone.systemPages
      .openAppSettings()
      .catch(() => phone.dialogs.alert(t('photo.settingsErrorTitle'), t('photo.settingsErrorBody')));
  // After a refusal the settings button is added, and the button that asks stays beside it.
  const allow = (
    <div className={css.actions}>
      <RaisedButton onClick={request}>{t('barcode.allowCamera')}</RaisedButton>
      {access === 'denied' && (
        <RaisedButton look="soft" tone="light" onClick={openSettings}>
          {t('photo.openSettings')}
        </RaisedButton>
      )}
    </div>
  );
  // A phone without a camera gets no button, since a permission would not help there.
  return (
    <div className={css.notice}>
      {access === 'missing' ? (
        <EmptyState
          picture={<Icon path={mdiCameraOff} size={32} />}
          text={<Explanation title={t('photo.notFoundTitle')} text={missingText ?? t('photo.notFoundBody')} />}
        />
      ) : (
        <EmptyState
          picture={<Icon path={mdiCameraOutline} size={32} />}
          text={<Explanation title={t('photo.permissionTitle')} text={reason} />}
          action={allow}
        />
      )}
    </div>
  );
}

/** Not a heading: the frame stands at different levels of its screens. */
const Explanation = ({ title, text }: { title: string; text: string }) => (
  <>
    <strong className={css.title}>{title}</strong>
    {text}
  </>
);

function LiveView({ photo, scan, hint, shape = 'square', onRetry }: ViewProps & { onRetry: () => void }) {
  const { t } = useTranslation();
  const video = useRef<HTMLVideoElement>(null);
  // The open camera, kept for `takePhoto`. It is a ref because nothing drawn depends on it.
  const view = useRef<CameraView>(undefined);
  // A time on the `performance.now()` clock. It starts at 0, so the first code passes at once.
  const pausedUntil = useRef(0);
  const [state, setState] = useState<'starting' | 'ready' | 'failed'>('starting');
  const shutter = useBusy();

  // Runs once per mount, so the `video` element must be in the first render. The cleanup closes
  // the very camera this run opened.
  useEffect(() => {
    if (!video.current) return;
    const opened = phone.camera?.open(video.current, {
      onInitialized: () => setState('ready'),
      onError(error) {
        console.warn('[Camera] failed:', error);
        setState('failed');
      },
    });
    view.current = opened;
    return () => opened?.close();
  }, []);

  // An effect event sees the latest `scan` without being a dependency, so a new `onCode` does not
  // restart the scanner. Of several codes in one report only the first counts, and a blank one is
  // dropped without starting the pause.
  const report = useEffectEvent((codes: { value: string }[]) => {
    const value = codes[0]?.value.trim();
    if (!scan || !value || performance.now() < pausedUntil.current) return;
    // Set before the callback runs. With a `pauseMs` of 2000, a code reported at 5000 blocks every
    // code, not just the same one, until 7000.
    pausedUntil.current = performance.now() + scan.pauseMs;
    scan.onCode(value);
  });
  // Joined into a string so that the effect compares by content: a caller may pass a new array in
  // each render without restarting the scan. It is undefined until the camera is ready, and an
  // empty list gives an empty string; neither starts a scan.
  const types = state === 'ready' ? scan?.types.join() : undefined;
  useEffect(() => {
    if (!types || !video.current) return;
    const scanning = phone.scanner?.scan(video.current, types.split(',') as CodeType[], (codes) => report(codes));
    return () => scanning?.remove();
  }, [types]);

  // `onTaken` is called inside the `try`, so an error it throws at once also ends in the capture
  // alert.
  const takePhoto = async () => {
    if (!photo || !view.current) return;
    try {
      photo.onTaken(await view.current.takePhoto({ temporary: photo.temporary, longSide: photo.longSide }));
    } catch (error) {
      console.warn('Foto cekme hatasi', error);
      void phone.dialogs.alert(t('photo.captureErrorTitle'), t('photo.captureErrorBody'));
    }
  };

  // This view has no `video` element and the opening effect does not run again by itself, so a
  // retry has to go through `onRetry` and a new mount.
  if (state === 'failed') {
    return (
      <div className={css.notice} role="alert">
        <EmptyState
          picture={<Icon path={mdiCameraOff} size={32} />}
          text={<Explanation title={t('photo.cameraInitFailed')} text={t('app.camera.busy')} />}
          action={<RaisedButton onClick={onRetry}>{t('app.error.retry')}</RaisedButton>}
        />
      </div>
    );
  }
  const isReady = state === 'ready';
  // The loading text is laid beside the `video`, not in its place, because the camera needs the
  // element before it can become ready. The shutter is drawn from the start but stays disabled
  // until then.
  return (
    <div className={clsx(css.frame, css[shape])}>
      <video ref={video} className={css.video} muted playsInline aria-label={t('app.camera.preview')} />
      {!isReady && <LoadingState showLabel label={t('photo.cameraPreparing')} />}
      {isReady && scan && <span className={css.target} />}
      {isReady && hint && <p className={css.hint}>{hint}</p>}
      {photo && (
        <button
          type="button"
          className={css.shutter}
          aria-label={t('app.camera.takePhoto')}
          aria-busy={shutter.isBusy || undefined}
          disabled={!isReady}
          onClick={() => shutter.run(takePhoto)}
        >
          {shutter.isBusy ? <Spinner size={28} /> : <Icon path={isReady ? mdiCamera : mdiCameraOff} size={30} />}
        </button>
      )}
    </div>
  );
}
