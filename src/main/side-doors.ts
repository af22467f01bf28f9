// Loaded before everything else, since each of these would let somebody past what comes after.

// Node answers this signal with its debugger, which every account on the computer could use.
process.on('SIGUSR1', () => {});

// It would switch off the check of the lab server's certificate.
delete process.env.NODE_TLS_REJECT_UNAUTHORIZED;
