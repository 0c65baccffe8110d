/** The gallery's start-up, in order. */
import { startControls } from '../src/core/controls';
import { mountStyles } from '../src/core/styles';
import { startAccounts, VqPlayerAccounts, VqWebsiteSession } from '../src/identity';
import '../src/page/second-tap';
import '../src/styles';
import { startMetadata, VqGalleryMetadata } from './editor';
import { startGallery, VqGallery } from './gallery';
import { mountPage } from './layout';
import { startHeader } from './site/header';
import { startLanguage, VqI18n } from './site/language';
import { startTheme } from './site/theme';

// Modules imported above have already run by now, whereas the page itself does not exist until
// `mountPage`.
Object.assign(window, { VqI18n, VqWebsiteSession, VqPlayerAccounts, VqGallery, VqGalleryMetadata });
mountStyles();
startControls();
startTheme();
startAccounts();
// `startGallery` labels and draws into the elements added here, so it must come later.
mountPage();
startLanguage();
startHeader();
startGallery();
startMetadata();
