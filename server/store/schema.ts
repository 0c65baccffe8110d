/** Stages tell what their night is. Those of an earlier version tell only whether it is of a league. */
const NIGHT_TYPE = `(
  SELECT coalesce(
    json_extract(configuration, '$.nightType'),
    CASE WHEN json_type(configuration, '$.league') = 'null' AND NOT practiceNight THEN 'standalone' END
  ) FROM configurations WHERE configurations.id = nights.id
)`;

/**
 * The steps that bring a database up to date. Each runs once; a change is a new step at the end.
 * A column of the type JSON_TEXT or BOOLEAN is converted on its way in and out.
 */
export const MIGRATIONS = [
  `
  CREATE TABLE accounts (
    id TEXT PRIMARY KEY, email TEXT NOT NULL UNIQUE, passwordHash TEXT NOT NULL, createdAt TEXT NOT NULL
  );
  CREATE TABLE organizations (id TEXT PRIMARY KEY, name TEXT NOT NULL, createdAt TEXT NOT NULL);
  CREATE TABLE memberships (
    id TEXT PRIMARY KEY, accountId TEXT NOT NULL REFERENCES accounts,
    organizationId TEXT NOT NULL REFERENCES organizations, role TEXT NOT NULL,
    UNIQUE (accountId, organizationId)
  );
  CREATE TABLE tokens (
    id TEXT PRIMARY KEY, hash TEXT NOT NULL UNIQUE, kind TEXT NOT NULL, accountId TEXT NOT NULL REFERENCES accounts,
    signInId TEXT NOT NULL, parentId TEXT, state TEXT NOT NULL DEFAULT 'good', expiresAt TEXT NOT NULL
  );
  CREATE TABLE devices (
    id TEXT PRIMARY KEY, accountId TEXT NOT NULL REFERENCES accounts, installationId TEXT NOT NULL,
    label TEXT, named BOOLEAN NOT NULL DEFAULT 0, lastSeenAt TEXT,
    UNIQUE (accountId, installationId)
  );
  CREATE TABLE deviceSessions (
    id TEXT PRIMARY KEY, credentialHash TEXT NOT NULL UNIQUE, kind TEXT NOT NULL,
    organizationId TEXT NOT NULL REFERENCES organizations, accountId TEXT NOT NULL REFERENCES accounts,
    deviceId TEXT NOT NULL REFERENCES devices, linkId TEXT, boardId TEXT, nightId TEXT, matchId TEXT, eventId TEXT,
    expiresAt TEXT NOT NULL, revokedAt TEXT
  );
  CREATE INDEX sessionsOfLeague ON deviceSessions (organizationId, expiresAt);

  CREATE TABLE players (
    id TEXT PRIMARY KEY, organizationId TEXT NOT NULL REFERENCES organizations, clientId TEXT,
    displayName TEXT NOT NULL, photoPath TEXT, profile JSON_TEXT, status TEXT NOT NULL DEFAULT 'active',
    revision INTEGER NOT NULL DEFAULT 1, authorId TEXT, authorSince INTEGER NOT NULL DEFAULT 0, updatedAt TEXT NOT NULL,
    UNIQUE (organizationId, clientId)
  );
  CREATE TABLE nights (
    id TEXT PRIMARY KEY, organizationId TEXT NOT NULL REFERENCES organizations, clientId TEXT NOT NULL,
    sourceDeviceId TEXT, name TEXT NOT NULL, leagueDate TEXT NOT NULL, practiceNight BOOLEAN NOT NULL,
    registrationScopeKey TEXT, status TEXT NOT NULL, paused BOOLEAN NOT NULL DEFAULT 0,
    concluded BOOLEAN NOT NULL DEFAULT 0, resultPolicy TEXT NOT NULL, participantIds JSON_TEXT NOT NULL DEFAULT '[]',
    devicesTakenOff JSON_TEXT NOT NULL DEFAULT '[]',
    revision INTEGER NOT NULL DEFAULT 1, authorId TEXT, authorSince INTEGER NOT NULL DEFAULT 0, updatedAt TEXT NOT NULL,
    UNIQUE (organizationId, clientId)
  );
  CREATE TABLE configurations (
    id TEXT PRIMARY KEY REFERENCES nights ON DELETE CASCADE, configuration JSON_TEXT NOT NULL,
    revision INTEGER NOT NULL DEFAULT 1, authorId TEXT, authorSince INTEGER NOT NULL DEFAULT 0, updatedAt TEXT NOT NULL
  );
  CREATE TABLE nightBackups (
    id TEXT PRIMARY KEY, organizationId TEXT NOT NULL REFERENCES organizations, nightId TEXT NOT NULL,
    backup JSON_TEXT NOT NULL, createdAt TEXT NOT NULL
  );
  CREATE TABLE deletions (
    id TEXT PRIMARY KEY, organizationId TEXT NOT NULL REFERENCES organizations, kind TEXT NOT NULL,
    clientId TEXT NOT NULL, sourceDeviceId TEXT
  );
  CREATE INDEX deletionsOfLeague ON deletions (organizationId, clientId);
  CREATE TABLE operations (
    id TEXT PRIMARY KEY, organizationId TEXT NOT NULL REFERENCES organizations, operationId TEXT NOT NULL,
    subject TEXT NOT NULL, answer JSON_TEXT NOT NULL,
    UNIQUE (organizationId, operationId)
  );

  CREATE TABLE boards (
    id TEXT PRIMARY KEY, organizationId TEXT NOT NULL REFERENCES organizations, label TEXT NOT NULL,
    status TEXT NOT NULL, sortOrder INTEGER NOT NULL, revision INTEGER NOT NULL DEFAULT 1, updatedAt TEXT NOT NULL,
    UNIQUE (organizationId, label)
  );
  CREATE TABLE assignments (
    id TEXT PRIMARY KEY, organizationId TEXT NOT NULL REFERENCES organizations,
    deviceId TEXT NOT NULL REFERENCES devices, mode TEXT NOT NULL, boardId TEXT UNIQUE REFERENCES boards,
    revision INTEGER NOT NULL DEFAULT 1, updatedAt TEXT NOT NULL,
    UNIQUE (organizationId, deviceId)
  );
  CREATE TABLE matches (
    id TEXT PRIMARY KEY, organizationId TEXT NOT NULL REFERENCES organizations, clientId TEXT NOT NULL,
    sourceDeviceId TEXT, published BOOLEAN NOT NULL, nightId TEXT REFERENCES nights, eventType TEXT, eventKey TEXT,
    stageNumber INTEGER, localMatchId TEXT, gameType TEXT NOT NULL, participantIds JSON_TEXT NOT NULL,
    matchConfig JSON_TEXT, status TEXT NOT NULL, boardId TEXT REFERENCES boards, ownerId TEXT REFERENCES devices,
    attemptRevision INTEGER, resultPolicy TEXT, progressPayload JSON_TEXT, progressRevision INTEGER NOT NULL DEFAULT 0,
    lastChange TEXT, startedAt TEXT, completedAt TEXT,
    revision INTEGER NOT NULL DEFAULT 1, createdAt TEXT NOT NULL, updatedAt TEXT NOT NULL,
    UNIQUE (organizationId, clientId)
  );
  CREATE INDEX matchesOfNight ON matches (nightId);
  CREATE INDEX matchesOfEvent ON matches (organizationId, eventKey);
  CREATE INDEX matchesByStatus ON matches (organizationId, status);
  CREATE INDEX matchesByChange ON matches (organizationId, updatedAt);
  CREATE TABLE attempts (id TEXT PRIMARY KEY, matchId TEXT NOT NULL, deviceId TEXT NOT NULL REFERENCES devices);
  CREATE INDEX attemptsAtMatch ON attempts (matchId);

  CREATE TABLE submissions (
    id TEXT PRIMARY KEY, organizationId TEXT NOT NULL REFERENCES organizations, matchId TEXT NOT NULL, deviceId TEXT,
    clientResultId TEXT NOT NULL, winnerId TEXT, completedAt TEXT NOT NULL, correctsSubmissionId TEXT,
    correctionReason TEXT, reason TEXT, approvalState TEXT, deliveryState TEXT, resolution TEXT, resultId TEXT,
    reviewedAt TEXT, reviewReason TEXT,
    revision INTEGER NOT NULL DEFAULT 1, createdAt TEXT NOT NULL, updatedAt TEXT NOT NULL,
    UNIQUE (organizationId, clientResultId)
  );
  CREATE INDEX submissionsOfMatch ON submissions (matchId);
  CREATE TABLE payloads (id TEXT PRIMARY KEY REFERENCES submissions ON DELETE CASCADE, payload JSON_TEXT NOT NULL);
  CREATE TABLE results (
    id TEXT PRIMARY KEY, organizationId TEXT NOT NULL REFERENCES organizations,
    matchId TEXT NOT NULL UNIQUE REFERENCES matches, nightId TEXT, submissionId TEXT NOT NULL REFERENCES submissions,
    stageNumber INTEGER NOT NULL, players JSON_TEXT NOT NULL,
    revision INTEGER NOT NULL DEFAULT 1, createdAt TEXT NOT NULL, updatedAt TEXT NOT NULL
  );
  CREATE INDEX resultsOfLeague ON results (organizationId, nightId);

  CREATE TABLE links (
    id TEXT PRIMARY KEY, organizationId TEXT NOT NULL REFERENCES organizations,
    accountId TEXT NOT NULL REFERENCES accounts, kind TEXT NOT NULL, scopeType TEXT NOT NULL, scopeKey TEXT NOT NULL,
    label TEXT NOT NULL, codeHash TEXT NOT NULL UNIQUE, code TEXT, quickCode TEXT UNIQUE, matchRevision INTEGER,
    usedByDeviceId TEXT REFERENCES devices, closed BOOLEAN NOT NULL DEFAULT 0, expiresAt TEXT, createdAt TEXT NOT NULL
  );
  CREATE TABLE signups (
    id TEXT PRIMARY KEY, organizationId TEXT NOT NULL REFERENCES organizations, linkId TEXT NOT NULL REFERENCES links,
    clientRequestId TEXT NOT NULL, displayName TEXT NOT NULL, status TEXT NOT NULL DEFAULT 'pending',
    playerId TEXT REFERENCES players, createdAt TEXT NOT NULL,
    UNIQUE (linkId, clientRequestId)
  );
  CREATE TABLE events (
    id TEXT PRIMARY KEY, organizationId TEXT NOT NULL REFERENCES organizations, localId TEXT NOT NULL,
    creatorId TEXT NOT NULL REFERENCES accounts, status TEXT NOT NULL, revealed INTEGER NOT NULL DEFAULT 0,
    revealedFrom INTEGER, roster JSON_TEXT NOT NULL, tournament JSON_TEXT NOT NULL,
    revision INTEGER NOT NULL DEFAULT 1, authorId TEXT, authorSince INTEGER NOT NULL DEFAULT 0, updatedAt TEXT NOT NULL,
    UNIQUE (organizationId, localId)
  );
  `,
  `
  ALTER TABLE accounts ADD COLUMN confirmed BOOLEAN NOT NULL DEFAULT 1;
  ALTER TABLE players ADD COLUMN accountId TEXT REFERENCES accounts;
  CREATE UNIQUE INDEX playersOfAccount ON players (accountId, organizationId);
  CREATE TABLE invitations (
    id TEXT PRIMARY KEY, organizationId TEXT NOT NULL REFERENCES organizations,
    playerId TEXT NOT NULL REFERENCES players, email TEXT NOT NULL, tokenHash TEXT NOT NULL UNIQUE,
    expiresAt TEXT NOT NULL, revokedAt TEXT, acceptedAt TEXT
  );
  CREATE TABLE joinRequests (
    id TEXT PRIMARY KEY, organizationId TEXT NOT NULL REFERENCES organizations,
    accountId TEXT NOT NULL REFERENCES accounts, displayName TEXT NOT NULL, status TEXT NOT NULL DEFAULT 'pending',
    UNIQUE (accountId, organizationId)
  );
  `,
  `
  ALTER TABLE accounts ADD COLUMN galleryAdmin BOOLEAN NOT NULL DEFAULT 0;
  CREATE TABLE albums (
    id TEXT PRIMARY KEY, organizationId TEXT NOT NULL REFERENCES organizations,
    seasonKey TEXT NOT NULL, seasonLabel TEXT NOT NULL,
    UNIQUE (organizationId, seasonKey)
  );
  CREATE TABLE photos (
    id TEXT PRIMARY KEY, albumId TEXT REFERENCES albums, organizationId TEXT REFERENCES organizations,
    uploaderId TEXT REFERENCES accounts, caption TEXT NOT NULL, eventDate TEXT, tagKeys JSON_TEXT NOT NULL,
    revision INTEGER NOT NULL DEFAULT 1, createdAt TEXT NOT NULL
  );
  CREATE INDEX photosByTime ON photos (createdAt, id);
  CREATE TABLE photoLabels (
    id TEXT PRIMARY KEY, kind TEXT NOT NULL, label TEXT NOT NULL, folded TEXT NOT NULL,
    UNIQUE (kind, folded)
  );
  CREATE TABLE uploads (id TEXT PRIMARY KEY, tokenHash TEXT NOT NULL, photoId TEXT NOT NULL);
  `,
  'CREATE TABLE runs (id TEXT PRIMARY KEY, changes INTEGER NOT NULL DEFAULT 0);',
  'CREATE INDEX submissionsOfDevice ON submissions (deviceId);',
  'CREATE TABLE latestChanges (id TEXT PRIMARY KEY, place INTEGER NOT NULL);',
  // A phone's session lasted 7 days before it lasted 30.
  `UPDATE deviceSessions SET expiresAt = strftime('%Y-%m-%dT%H:%M:%fZ', expiresAt, '+23 days') WHERE kind != 'board';`,
  `
  ALTER TABLE deletions ADD COLUMN localMatchId TEXT;
  ALTER TABLE deletions ADD COLUMN nightId TEXT;
  `,
  'ALTER TABLE attempts ADD COLUMN givenUp BOOLEAN NOT NULL DEFAULT 0;',
  `
  ALTER TABLE nights ADD COLUMN nightType TEXT;
  UPDATE nights SET nightType = ${NIGHT_TYPE};
  CREATE TRIGGER typeOfNew AFTER INSERT ON configurations
    BEGIN UPDATE nights SET nightType = ${NIGHT_TYPE} WHERE id = NEW.id; END;
  CREATE TRIGGER typeOfChanged AFTER UPDATE OF configuration ON configurations
    BEGIN UPDATE nights SET nightType = ${NIGHT_TYPE} WHERE id = NEW.id; END;
  `,
  // The copies have it, too, and a night gets the same code again after one was put back.
  'CREATE TABLE codeKeys (id TEXT PRIMARY KEY); INSERT INTO codeKeys VALUES (hex(randomblob(32)));',
];
