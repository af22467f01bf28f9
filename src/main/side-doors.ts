// Turns off two insecure features of Node: a signal that opens the debugger, and an environment variable that disables
// certificate checks. This module must be loaded before all others.

// By default, the signal SIGUSR1 makes Node open its debugger, and every user of the computer could connect to it.
process.on('SIGUSR1', () => {});

// This variable would switch off the check of the lab server's certificate.
delete process.env.NODE_TLS_REJECT_UNAUTHORIZED;
